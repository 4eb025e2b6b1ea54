import { createLaterComponent } from "#/components/shared/later-component.tsx";

// Most of a conversation's code, and nobody needs it to write a message.

export const ChatContent = createLaterComponent(
  async () => (await import("./chat-content.tsx")).ChatContent,
);

export const ConversationLaunchView = createLaterComponent(
  async () => (await import("./conversation-launch-view.tsx")).ConversationLaunchView,
);

export const GitControlBar = createLaterComponent(
  async () => (await import("./git-control-bar/git-control-bar.tsx")).GitControlBar,
);
