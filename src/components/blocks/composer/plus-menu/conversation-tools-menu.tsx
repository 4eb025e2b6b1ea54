/*
 * Builds the sections of the composer's menu: submenus to work with, entries that show details of
 * the conversation, and the caller's own actions at the end. The conversation's record decides
 * whether the Git submenu appears and whether the entries that need a workspace are disabled; what
 * else appears is up to the props. The props that position and close the menu go through to
 * `ButtonMenu` as they come.
 */
import type { ComponentProps, ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { ArchivedConversationTooltip } from "#/components/blocks/conversation-menu/archived-conversation-tooltip.tsx";
import { ButtonMenu } from "#/components/shared/menu/button-menu.tsx";
import { IconMenuLabel } from "#/components/shared/menu/icon-menu-label.tsx";
import { MenuEntry } from "#/components/shared/menu/menu-entry.tsx";
import type { MenuIcon } from "#/components/shared/menu/menu-item-label.tsx";
import { Submenu } from "#/components/shared/menu/submenu.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useUserProviders } from "#/hooks/settings/use-user-providers.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgBranchPlus } from "#/icons/branch-plus.tsx";
import { SvgHooks } from "#/icons/hooks.tsx";
import { SvgMacros } from "#/icons/macros.tsx";
import { SvgPlugin } from "#/icons/plugin.tsx";
import { SvgSkills } from "#/icons/skills.tsx";
import { SvgTools } from "#/icons/tools.tsx";
import { isSandboxUnavailable } from "#/utils/conversations/sandbox-status.ts";
import { AgentProfileSubmenu } from "./agent-profile-submenu.tsx";
import { GitToolsSubmenu } from "./git-tools-submenu.tsx";
import { MacrosSubmenu } from "./macros-submenu.tsx";

/**
 * These four are taken from `ButtonMenu` itself, so that they can't drift apart from what it
 * expects when they are spread into it.
 */
type ConversationToolsMenuProps = Pick<
  ComponentProps<typeof ButtonMenu>,
  "buttonRef" | "buttonId" | "isOpenedByKey" | "onClose"
> & {
  /** Without it there is no conversation that could have skills. */
  onShowSkills?: (() => void) | undefined;
  onShowPlugins: () => void;
  onShowHooks: () => void;
  onShowAgentTools: () => void;
  /**
   * Decides the layout as well as the entry: without the tools the details have no section of
   * their own. It is the one flag that is true by default.
   */
  shouldShowAgentTools?: boolean;
  shouldShowHooks?: boolean;
  shouldShowPlugins?: boolean;
  showAgentProfileSwitch?: boolean;
  /**
   * The labels serve as React keys, so no two actions may have the same one.
   */
  footerActions?: readonly { icon: MenuIcon; label: string; onClick: () => void }[];
};

/** What can be done with the open conversation besides typing. */
export function ConversationToolsMenu({
  onShowSkills,
  onShowPlugins,
  onShowHooks,
  onShowAgentTools,
  shouldShowAgentTools = true,
  shouldShowHooks = false,
  shouldShowPlugins = false,
  showAgentProfileSwitch = false,
  footerActions = [],
  ...menu
}: ConversationToolsMenuProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: record } = useConversationRecord();
  const { providers } = useUserProviders();
  // An archived conversation keeps its entries, but they are disabled and wrapped in a tooltip
  // instead of being left out.
  const isArchived = isSandboxUnavailable(record?.sandbox_status);

  /** Needs the conversation's workspace, which an archived one has lost. */
  const liveSubmenu = (Icon: MenuIcon, text: I18nKey, content: ReactNode) => (
    <ArchivedConversationTooltip key={text} isDisabled={isArchived}>
      <Submenu
        label={<IconMenuLabel icon={<Icon className="size-4" />} text={t(text)} />}
        isDisabled={isArchived}
      >
        {content}
      </Submenu>
    </ArchivedConversationTooltip>
  );
  // The counterpart of `liveSubmenu` for an entry that acts at once. The translation key is also
  // the React key, so a text may occur only once in a section.
  const liveEntry = (icon: MenuIcon, text: I18nKey, onSelect: () => void) => (
    <ArchivedConversationTooltip key={text} isDisabled={isArchived}>
      <MenuEntry icon={icon} label={t(text)} onSelect={onSelect} isDisabled={isArchived} />
    </ArchivedConversationTooltip>
  );

  // A condition that fails leaves a value such as false, undefined or an empty string in the
  // array, so the sections may have gaps. The Git submenu needs both a repository in the record
  // and at least one provider of the user. Switching the agent isn't wrapped as live, so it stays
  // enabled in an archived conversation.
  const tools = [
    showAgentProfileSwitch && <AgentProfileSubmenu key="agent-profile" onClose={menu.onClose} />,
    record?.selected_repository &&
      providers.length > 0 &&
      liveSubmenu(
        SvgBranchPlus,
        I18nKey.COMMON$GIT_TOOLS,
        <GitToolsSubmenu gitProvider={record.git_provider} />,
      ),
    liveSubmenu(SvgMacros, I18nKey.COMMON$MACROS, <MacrosSubmenu />),
  ];
  // The skills entry depends on its handler being there, the others on a flag, since their
  // handlers are required.
  const details = [
    onShowSkills && liveEntry(SvgSkills, I18nKey.CONVERSATION$SHOW_SKILLS, onShowSkills),
    shouldShowPlugins && liveEntry(SvgPlugin, I18nKey.CONVERSATION$SHOW_PLUGINS, onShowPlugins),
    shouldShowHooks && liveEntry(SvgHooks, I18nKey.CONVERSATION$SHOW_HOOKS, onShowHooks),
    shouldShowAgentTools &&
      liveEntry(SvgTools, I18nKey.BUTTON$SHOW_AGENT_TOOLS_AND_METADATA, onShowAgentTools),
  ];
  // These don't depend on the sandbox: whoever passes an action in decides whether it makes sense.
  const footer = footerActions.map((action) => (
    <MenuEntry
      key={action.label}
      icon={action.icon}
      label={action.label}
      onSelect={action.onClick}
    />
  ));
  // With the agent tools there are three sections. Without them the details join the tools: if
  // only the macros and the hooks are shown, the first section holds those two and the second the
  // footer.
  return (
    <ButtonMenu
      {...menu}
      side="top"
      align="start"
      sections={shouldShowAgentTools ? [tools, details, footer] : [[...tools, ...details], footer]}
    />
  );
}
