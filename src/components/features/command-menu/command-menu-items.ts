/*
 * Holds the table of pages that the command menu can open and decides which of them are offered,
 * together with up to two actions. The builder filters the table by backend, agent profiles and
 * lock, then appends the actions, which keeps the order navigation, settings, actions. Texts
 * remain translation keys or a function until they are resolved with the current translation
 * function. Drawing and searching resolve them the same way, so a query is matched against the
 * very title and description on the screen, plus the hidden keywords.
 */
import type { TFunction } from "i18next";
import {
  AppWindow,
  Blocks,
  Bot,
  Brain,
  Container,
  FlaskConical,
  Gauge,
  PanelLeft,
  Plus,
  Route,
  Settings,
  Shield,
  SquareKanban,
  Workflow,
} from "lucide-react";
import type { ComponentType, SVGProps } from "react";
import type { BackendKind } from "#/api/backend-registry/backend.ts";
import {
  type ProjectAction,
  turnIntoProjectLabelKey,
} from "#/hooks/projects/use-turn-into-project.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import {
  getAutomationInterfaceCopy,
  hasAutomationInterface,
} from "#/manifests/automation-interface.ts";
import { automationListPath } from "#/manifests/automation-routes.ts";
import { SvgCondenser } from "#/icons/condenser.tsx";

type CommandMenuGroup = "navigation" | "settings" | "actions";

type Texts = {
  title: string;
  description: string;
  /** Found by, but never shown. */
  keywords: string;
};
/**
 * The texts come either from a function or from three keys. If an item had both, the function
 * would win, because getCommandMenuTexts looks for it first.
 */
type Item = {
  /**
   * Must be unique among the items: it is the React key and becomes part of the option's element
   * id, by which the dialog finds the option to scroll to.
   */
  id: string;
  group: CommandMenuGroup;
  icon: ComponentType<SVGProps<SVGSVGElement>>;
} & (
  | { getTexts: (t: TFunction) => Texts }
  | { titleKey: I18nKey; descriptionKey: I18nKey; keywordsKey: I18nKey }
);
type PageItem = Item & {
  /**
   * A path without the base path, which the option adds for its link, while navigate gets it as it
   * stands. Having this field is also what makes an item a page, so an action must not carry one.
   */
  to: string;
  /** The only kind of backend that has the page. */
  backendKind?: BackendKind;
};
type ActionItem = Item & { perform: () => void };
export type CommandMenuItem = PageItem | ActionItem;

/** In the order of the items, so that the arrow keys follow what is on the screen. */
export const COMMAND_MENU_GROUPS: readonly { group: CommandMenuGroup; labelKey: I18nKey }[] = [
  { group: "navigation", labelKey: I18nKey.COMMAND_MENU$GROUP_NAVIGATION },
  { group: "settings", labelKey: I18nKey.COMMAND_MENU$GROUP_SETTINGS },
  { group: "actions", labelKey: I18nKey.COMMAND_MENU$GROUP_ACTIONS },
];

/** The page's publisher names it, and some builds have none. */
function buildAutomationsPage(): PageItem[] {
  // Called once, while PAGES is being built as the module loads, so a later change of the answer
  // would not add or remove the page.
  if (!hasAutomationInterface()) return [];
  return [
    {
      id: "automations",
      group: "navigation",
      icon: Workflow,
      // A function, since the copy needs the translation function, which only exists once the menu
      // is drawn.
      getTexts: (t) => getAutomationInterfaceCopy(t).commandMenu,
      to: automationListPath(),
    },
  ];
}

/**
 * The order here is the order on the screen and for the arrow keys. Pages of one group must stay
 * together, and the groups must follow each other as in COMMAND_MENU_GROUPS. An entry without a
 * backendKind is offered for every kind.
 */
const PAGES: readonly PageItem[] = [
  {
    id: "new-chat",
    group: "navigation",
    icon: Plus,
    titleKey: I18nKey.COMMAND_MENU$NEW_CHAT_TITLE,
    descriptionKey: I18nKey.COMMAND_MENU$NEW_CHAT_DESCRIPTION,
    keywordsKey: I18nKey.COMMAND_MENU$NEW_CHAT_KEYWORDS,
    to: "/conversations",
  },
  {
    id: "customize",
    group: "navigation",
    icon: Blocks,
    titleKey: I18nKey.COMMAND_MENU$CUSTOMIZE_TITLE,
    descriptionKey: I18nKey.COMMAND_MENU$CUSTOMIZE_DESCRIPTION,
    keywordsKey: I18nKey.COMMAND_MENU$CUSTOMIZE_KEYWORDS,
    to: "/customize",
  },
  ...buildAutomationsPage(),
  {
    id: "settings",
    group: "settings",
    icon: Settings,
    titleKey: I18nKey.COMMAND_MENU$SETTINGS_TITLE,
    descriptionKey: I18nKey.COMMAND_MENU$SETTINGS_DESCRIPTION,
    keywordsKey: I18nKey.COMMAND_MENU$SETTINGS_KEYWORDS,
    to: "/settings",
  },
  {
    id: "agent-settings",
    group: "settings",
    icon: Bot,
    titleKey: I18nKey.COMMAND_MENU$AGENT_SETTINGS_TITLE,
    descriptionKey: I18nKey.COMMAND_MENU$AGENT_SETTINGS_DESCRIPTION,
    keywordsKey: I18nKey.COMMAND_MENU$AGENT_SETTINGS_KEYWORDS,
    to: "/agents",
  },
  {
    id: "meta-llm-settings",
    group: "settings",
    icon: Route,
    titleKey: I18nKey.SETTINGS$NAV_META_LLM,
    descriptionKey: I18nKey.SETTINGS$PAGE_META_LLM_SUBLINE,
    keywordsKey: I18nKey.COMMAND_MENU$META_LLM_SETTINGS_KEYWORDS,
    to: "/settings/meta-llm",
    backendKind: "cloud",
  },
  {
    id: "condenser-settings",
    group: "settings",
    icon: SvgCondenser,
    titleKey: I18nKey.COMMAND_MENU$CONDENSER_SETTINGS_TITLE,
    descriptionKey: I18nKey.COMMAND_MENU$CONDENSER_SETTINGS_DESCRIPTION,
    keywordsKey: I18nKey.COMMAND_MENU$CONDENSER_SETTINGS_KEYWORDS,
    to: "/settings/condenser",
    backendKind: "cloud",
  },
  {
    id: "agent-context-settings",
    group: "settings",
    icon: Brain,
    titleKey: I18nKey.SETTINGS$NAV_AGENT_CONTEXT,
    descriptionKey: I18nKey.SETTINGS$PAGE_AGENT_CONTEXT_SUBLINE,
    keywordsKey: I18nKey.COMMAND_MENU$AGENT_CONTEXT_SETTINGS_KEYWORDS,
    to: "/settings/agent-context",
  },
  {
    id: "verification-settings",
    group: "settings",
    icon: Shield,
    titleKey: I18nKey.COMMAND_MENU$VERIFICATION_SETTINGS_TITLE,
    descriptionKey: I18nKey.COMMAND_MENU$VERIFICATION_SETTINGS_DESCRIPTION,
    keywordsKey: I18nKey.COMMAND_MENU$VERIFICATION_SETTINGS_KEYWORDS,
    to: "/settings/verification",
  },
  {
    id: "conversation-limits-settings",
    group: "settings",
    icon: Gauge,
    titleKey: I18nKey.SETTINGS$NAV_CONVERSATION_LIMITS,
    descriptionKey: I18nKey.SETTINGS$PAGE_CONVERSATION_LIMITS_SUBLINE,
    keywordsKey: I18nKey.COMMAND_MENU$CONVERSATION_LIMITS_SETTINGS_KEYWORDS,
    to: "/settings/conversation-limits",
  },
  {
    id: "runtime-settings",
    group: "settings",
    icon: Container,
    titleKey: I18nKey.SETTINGS$NAV_RUNTIME,
    descriptionKey: I18nKey.SETTINGS$PAGE_RUNTIME_SUBLINE,
    keywordsKey: I18nKey.COMMAND_MENU$RUNTIME_SETTINGS_KEYWORDS,
    to: "/settings/runtime",
  },
  {
    id: "app-settings",
    group: "settings",
    icon: AppWindow,
    titleKey: I18nKey.COMMAND_MENU$APP_SETTINGS_TITLE,
    descriptionKey: I18nKey.COMMAND_MENU$APP_SETTINGS_DESCRIPTION,
    keywordsKey: I18nKey.COMMAND_MENU$APP_SETTINGS_KEYWORDS,
    to: "/settings/app",
  },
  {
    id: "experimental-settings",
    group: "settings",
    icon: FlaskConical,
    titleKey: I18nKey.SETTINGS$NAV_EXPERIMENTAL,
    descriptionKey: I18nKey.SETTINGS$PAGE_EXPERIMENTAL_SUBLINE,
    keywordsKey: I18nKey.COMMAND_MENU$EXPERIMENTAL_SETTINGS_KEYWORDS,
    to: "/settings/experimental",
    backendKind: "local",
  },
];

/** What a page that is locked to a cloud doesn't leave to that cloud. */
const OWN_SETTINGS = ["/settings", "/settings/app"];

export function buildCommandMenuItems({
  backendKind,
  isLockedToCloud,
  agentProfilesAvailable,
  includeDesktopSidebarToggle,
  toggleSidebar,
  turnIntoProject = null,
}: {
  backendKind: BackendKind;
  isLockedToCloud: boolean;
  agentProfilesAvailable: boolean;
  includeDesktopSidebarToggle: boolean;
  toggleSidebar: () => void;
  /**
   * Null or left out means that the item isn't offered.
   */
  turnIntoProject?: ProjectAction | null;
}): CommandMenuItem[] {
  // A page has to pass all three conditions. One without a backendKind is compared with the
  // current kind itself and so passes the first. With a page locked to a cloud,
  // "meta-llm-settings" passes the first two but fails the third, as it belongs to the settings
  // and its path is not in OWN_SETTINGS; "customize" passes, being navigation. The filter returns
  // a new array, so the pushes below don't change PAGES.
  const items: CommandMenuItem[] = PAGES.filter(
    (page) =>
      (page.backendKind ?? backendKind) === backendKind &&
      (agentProfilesAvailable || page.to !== "/agents") &&
      (!isLockedToCloud || page.group !== "settings" || OWN_SETTINGS.includes(page.to)),
  );
  // Actions are pushed after the pages because their group is the last one drawn.
  if (includeDesktopSidebarToggle) {
    items.push({
      id: "toggle-sidebar",
      group: "actions",
      icon: PanelLeft,
      titleKey: I18nKey.COMMAND_MENU$TOGGLE_SIDEBAR_TITLE,
      descriptionKey: I18nKey.COMMAND_MENU$TOGGLE_SIDEBAR_DESCRIPTION,
      keywordsKey: I18nKey.COMMAND_MENU$TOGGLE_SIDEBAR_KEYWORDS,
      perform: toggleSidebar,
    });
  }
  // The same item serves both cases: the action "open" gets the description for opening a project,
  // and any other the one for turning the conversation into one. The id stays the same either way.
  if (turnIntoProject) {
    items.push({
      id: "turn-into-project",
      group: "actions",
      icon: SquareKanban,
      titleKey: turnIntoProjectLabelKey(turnIntoProject.action),
      descriptionKey:
        turnIntoProject.action === "open"
          ? I18nKey.COMMAND_MENU$OPEN_ITS_PROJECT_DESCRIPTION
          : I18nKey.COMMAND_MENU$TURN_INTO_PROJECT_DESCRIPTION,
      keywordsKey: I18nKey.COMMAND_MENU$TURN_INTO_PROJECT_KEYWORDS,
      perform: turnIntoProject.run,
    });
  }
  return items;
}

/**
 * Resolves the texts on each call and stores nothing, so a change of language shows as soon as the
 * caller passes the new translation function.
 */
export const getCommandMenuTexts = (item: CommandMenuItem, t: TFunction): Texts =>
  "getTexts" in item
    ? item.getTexts(t)
    : {
        title: t(item.titleKey),
        description: t(item.descriptionKey),
        keywords: t(item.keywordsKey),
      };

/** Whether every word of the query occurs somewhere in the item's texts. */
export function matchesCommandMenuQuery(
  item: CommandMenuItem,
  query: string,
  t: TFunction,
): boolean {
  const { title, description, keywords } = getCommandMenuTexts(item, t);
  // The spaces between the texts keep a word from matching across the end of one and the start of
  // the next. Text and query are both put in lower case by the same rules, so capitals make no
  // difference.
  const text = `${title} ${description} ${keywords}`.toLocaleLowerCase();
  // "  SETTINGS   app " becomes "", "settings", "app" and "". The empty pieces do no harm, since
  // every text includes the empty string, and for the same reason a blank query matches every
  // item.
  const words = query.toLocaleLowerCase().split(/\s+/);
  // The words may stand in any order, be parts of longer ones and come from different texts:
  // "limit" can match in the title and "budg" in the keywords.
  return words.every((word) => text.includes(word));
}
