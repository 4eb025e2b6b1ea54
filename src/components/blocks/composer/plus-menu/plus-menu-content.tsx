/*
 * Decides what the "+" menu offers and holds the dialogs that are opened from it. The menu is
 * rendered only while `opened` is set, whereas the dialogs are its siblings with state of their
 * own, so they stay when it closes. What the running conversation can take on is asked first, the
 * additions are filtered by the answer, and selecting one sets the section that the configuration
 * dialog opens with.
 */
import { BrainCircuit, FolderKanban, KeyRound, Paperclip, Server } from "lucide-react";
import { type ComponentProps, useState } from "react";
import { useTranslation } from "react-i18next";
import type { ConversationConfigurationSection } from "#/components/blocks/conversation-configuration/conversation-configuration-modal.tsx";
import { ConversationDialogs } from "#/components/blocks/conversation-menu/conversation-dialogs.tsx";
import { useConversationContextMenuActions } from "#/components/blocks/conversation-menu/use-conversation-context-menu-actions.ts";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import type { MenuIcon } from "#/components/shared/menu/menu-item-label.tsx";
import {
  useConversationConfigurationAdditions,
  useConversationMcpInstall,
  useConversationModelRouterRoutes,
} from "#/hooks/conversations/use-conversation-capabilities.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useConversationProjectTag } from "#/hooks/projects/use-conversation-project-tag.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { isSandboxUnavailable } from "#/utils/conversations/sandbox-status.ts";
import { ConversationToolsMenu } from "./conversation-tools-menu.tsx";
import { ProjectFilePicker } from "./project-file-picker.tsx";

/**
 * Has an import of its own, so opening the menu doesn't require the dialog's code.
 */
const ConversationConfigurationModal = createLaterComponent(
  async () =>
    (
      await import("#/components/blocks/conversation-configuration/conversation-configuration-modal.tsx")
    ).ConversationConfigurationModal,
);

/** What can be added to the open conversation while it runs. */
function useOfferedSections(isEnabled: boolean) {
  const { conversationId } = useOptionalConversationId();
  const { data: record } = useConversationRecord();
  // The record must belong to the route's conversation; during a launch or before the record has
  // loaded, nothing is asked and nothing offered.
  const isOpen = record != null && record.id === conversationId;
  const canBeAsked = isEnabled && isOpen && !isSandboxUnavailable(record.sandbox_status);
  const runtime = {
    conversationUrl: record?.conversation_url ?? null,
    sessionApiKey: record?.session_api_key ?? null,
    sandboxStatus: record?.sandbox_status ?? null,
  };
  // Hooks have to run on every render, so the condition is passed to these three as their first
  // argument instead of standing around them.
  const canAdd = useConversationConfigurationAdditions(canBeAsked, runtime);
  const { canInstall } = useConversationMcpInstall(canBeAsked, runtime);
  const { canRoute } = useConversationModelRouterRoutes(canBeAsked, runtime);
  // An external agent brings its own models and servers.
  const isOwnAgent = record?.agent_kind !== "acp";
  // Servers and models need `canAdd` on top of their own condition, so `secrets` is true whenever
  // any of the three is. The configuration dialog relies on that when it tests `secrets` for all
  // sections.
  return {
    secrets: canAdd,
    mcp: canAdd && canInstall && isOwnAgent,
    models: canAdd && canRoute && isOwnAgent,
  };
}

/**
 * The section names are also the keys of what `useOfferedSections` returns, so a new section needs
 * an entry in both. The order here is that of the menu.
 */
const ADDITIONS = [
  { section: "secrets", icon: KeyRound, label: I18nKey.SECRETS$ADD_SECRET },
  { section: "mcp", icon: Server, label: I18nKey.CHAT$CONVERSATION_CONFIGURATION_ADD_MCP },
  { section: "models", icon: BrainCircuit, label: I18nKey.SETTINGS$ADD_LLM_PROFILE },
] as const satisfies {
  section: ConversationConfigurationSection;
  icon: MenuIcon;
  label: I18nKey;
}[];

/** The menu of the composer's "+", and the dialogs that it opens and that outlive it. */
export function PlusMenuContent({
  button,
  opened,
  onClose,
  onAddFiles,
  isDisabled,
  showAgentProfileSwitch,
}: {
  button: Pick<ComponentProps<typeof ConversationToolsMenu>, "buttonRef" | "buttonId">;
  /**
   * Null hides the menu but leaves this component mounted, along with an open dialog.
   */
  opened: "by-key" | "by-pointer" | null;
  onClose: () => void;
  onAddFiles: () => void;
  /**
   * Also stops the questions to the conversation, and with them the additions.
   */
  isDisabled: boolean;
  showAgentProfileSwitch: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId } = useOptionalConversationId();
  const actions = useConversationContextMenuActions();
  const offered = useOfferedSections(!isDisabled);
  // The section whose dialog is open, or null. The dialog's React key joins it with the
  // conversation's id, so a change of either starts the dialog afresh instead of carrying its
  // state over. If additions are no longer offered the dialog goes away, but the section stays set
  // until it is closed.
  const [section, setSection] = useState<ConversationConfigurationSection | null>(null);
  const projectId = useConversationProjectTag();
  // The picker is shown only if there is a project as well, so it disappears when the
  // conversation's project tag does.
  const [isPickingProjectFile, setIsPickingProjectFile] = useState(false);

  // If secrets and models are offered but servers aren't, this gives two actions, secrets first.
  // They come before the entry for files in the menu's footer.
  const additions = ADDITIONS.filter((addition) => offered[addition.section]).map((addition) => ({
    icon: addition.icon,
    label: t(addition.label),
    // Only sets the state; the dialog is rendered next to the menu, not inside it, and so survives
    // the menu's closing.
    onClick: () => setSection(addition.section),
  }));
  return (
    <>
      {opened && (
        <ConversationToolsMenu
          {...button}
          isOpenedByKey={opened === "by-key"}
          onClose={onClose}
          onShowSkills={actions.shouldShowSkills ? () => actions.openDialog("skills") : undefined}
          onShowPlugins={() => actions.openDialog("plugins")}
          onShowHooks={() => actions.openDialog("hooks")}
          onShowAgentTools={() => actions.openDialog("tools")}
          shouldShowPlugins={actions.shouldShowPlugins}
          shouldShowHooks={actions.shouldShowHooks}
          shouldShowAgentTools={actions.shouldShowAgentTools}
          showAgentProfileSwitch={showAgentProfileSwitch}
          footerActions={[
            ...additions,
            {
              icon: Paperclip,
              label: t(I18nKey.CHAT_INTERFACE$ADD_FILES_AND_IMAGES),
              onClick: onAddFiles,
            },
            ...(projectId
              ? [
                  {
                    icon: FolderKanban,
                    label: t(I18nKey.PROJECTS$ATTACH_FILE),
                    onClick: () => setIsPickingProjectFile(true),
                  },
                ]
              : []),
          ]}
        />
      )}
      {actions.dialog && (
        <ConversationDialogs dialog={actions.dialog} onClose={actions.closeDialog} />
      )}
      {isPickingProjectFile && projectId && (
        <ProjectFilePicker projectId={projectId} onClose={() => setIsPickingProjectFile(false)} />
      )}
      {section && conversationId && offered.secrets && (
        <ConversationConfigurationModal
          key={`${conversationId} ${section}`}
          conversationId={conversationId}
          section={section}
          onClose={() => setSection(null)}
        />
      )}
    </>
  );
}
