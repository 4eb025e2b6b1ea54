import { AppWindow, Brain, Container, FlaskConical, Gauge, Route, Shield } from "lucide-react";
import type { ComponentType, SVGProps } from "react";
import type { BackendKind } from "#/api/backend-registry/backend.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { SvgCondenser } from "#/icons/condenser.tsx";

export type SettingsNavItem = {
  icon: ComponentType<SVGProps<SVGSVGElement>>;
  to: string;
  text: I18nKey;
  /** Stands below the page's title. */
  subtitle: I18nKey;
  /** The only kind of backend that has it. */
  backendKind?: BackendKind;
};

export const DEFAULT_SETTINGS_PATH = "/settings/app";

/** All pages of the settings, in the order in which they are offered. */
export const SETTINGS_NAV_ITEMS: readonly SettingsNavItem[] = [
  {
    icon: Route,
    to: "/settings/meta-llm",
    text: I18nKey.SETTINGS$NAV_META_LLM,
    subtitle: I18nKey.SETTINGS$PAGE_META_LLM_SUBLINE,
    backendKind: "cloud",
  },
  {
    icon: SvgCondenser,
    to: "/settings/condenser",
    text: I18nKey.SETTINGS$NAV_CONDENSER,
    subtitle: I18nKey.SETTINGS$PAGE_CONDENSER_SUBLINE,
    backendKind: "cloud",
  },
  {
    icon: Brain,
    to: "/settings/agent-context",
    text: I18nKey.SETTINGS$NAV_AGENT_CONTEXT,
    subtitle: I18nKey.SETTINGS$PAGE_AGENT_CONTEXT_SUBLINE,
  },
  {
    icon: Shield,
    to: "/settings/verification",
    text: I18nKey.SETTINGS$NAV_VERIFICATION,
    subtitle: I18nKey.SETTINGS$PAGE_VERIFICATION_SUBLINE,
  },
  {
    icon: Gauge,
    to: "/settings/conversation-limits",
    text: I18nKey.SETTINGS$NAV_CONVERSATION_LIMITS,
    subtitle: I18nKey.SETTINGS$PAGE_CONVERSATION_LIMITS_SUBLINE,
  },
  {
    icon: Container,
    to: "/settings/runtime",
    text: I18nKey.SETTINGS$NAV_RUNTIME,
    subtitle: I18nKey.SETTINGS$PAGE_RUNTIME_SUBLINE,
  },
  {
    icon: AppWindow,
    to: DEFAULT_SETTINGS_PATH,
    text: I18nKey.SETTINGS$NAV_APPLICATION,
    subtitle: I18nKey.SETTINGS$PAGE_APPLICATION_SUBLINE,
  },
  {
    icon: FlaskConical,
    to: "/settings/experimental",
    text: I18nKey.SETTINGS$NAV_EXPERIMENTAL,
    subtitle: I18nKey.SETTINGS$PAGE_EXPERIMENTAL_SUBLINE,
    backendKind: "local",
  },
];

/** A page that is locked to a cloud leaves all but its own preferences to that cloud. */
export function listVisibleNavItems(
  backendKind: BackendKind,
  isLockedToCloud: boolean,
): SettingsNavItem[] {
  if (isLockedToCloud) return SETTINGS_NAV_ITEMS.filter(({ to }) => to === DEFAULT_SETTINGS_PATH);
  return SETTINGS_NAV_ITEMS.filter((item) => (item.backendKind ?? backendKind) === backendKind);
}

/** The item of the page that is shown, also while a part of that page has an address of its own. */
export function findNavItem(
  items: readonly SettingsNavItem[],
  path: string,
): SettingsNavItem | undefined {
  return items.find(({ to }) => path === to || path.startsWith(`${to}/`));
}
