/*
 * Puts parts of the chat behind dynamic imports, so that their code is fetched apart from that of
 * the page that names them. Each wrapper picks one named export out of its module. An ordinary
 * import of such a module from code that loads at the start would bring it back into the first
 * load.
 */
import { createLaterComponent } from "#/components/shared/later-component.tsx";

// Most of a conversation's code, and nobody needs it to write a message.

export const ChatContent = createLaterComponent(
  async () => (await import("./chat-content.tsx")).ChatContent,
  { isContent: true },
);

export const ConversationLaunchView = createLaterComponent(
  async () => (await import("./conversation-launch-view.tsx")).ConversationLaunchView,
);

/**
 * `GitControlBarRoom` has a module of its own, so it can hold the bar's place without loading the
 * bar.
 */
export const GitControlBar = createLaterComponent(
  async () => (await import("./git-control-bar/git-control-bar.tsx")).GitControlBar,
);

export const ChatSuggestions = createLaterComponent(
  async () => (await import("./chat-suggestions.tsx")).ChatSuggestions,
);

export const BtwMessages = createLaterComponent(
  async () => (await import("./messages/btw-messages.tsx")).BtwMessages,
);

export const ConfirmationModeIndicator = createLaterComponent(
  async () => (await import("./confirmation-mode-indicator.tsx")).ConfirmationModeIndicator,
);

export const SilentModelBanner = createLaterComponent(
  async () => (await import("./banners/silent-model-banner.tsx")).SilentModelBanner,
);

export const SkillInstallRestartBanner = createLaterComponent(
  async () =>
    (await import("./banners/skill-install-restart-banner.tsx")).SkillInstallRestartBanner,
);

export const HostedSessionBanner = createLaterComponent(
  async () => (await import("./banners/hosted-session-banner.tsx")).HostedSessionBanner,
);

export const ResolvedConversationBanner = createLaterComponent(
  async () =>
    (await import("./banners/resolved-conversation-banner.tsx")).ResolvedConversationBanner,
);

export const TranscriptExportModal = createLaterComponent(
  async () => (await import("./export/transcript-export-modal.tsx")).TranscriptExportModal,
);

/**
 * Stands in for the conversation's content just as `ChatContent` does, and is marked the same way;
 * the other parts go without the option.
 */
export const SharedHistory = createLaterComponent(
  async () => (await import("./shared-view/shared-history.tsx")).SharedHistory,
  { isContent: true },
);
