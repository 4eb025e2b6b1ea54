import { createLaterComponent } from "#/components/shared/later-component.tsx";

// What shows messages is most of a conversation's code, and nobody needs it to write one.

export const ChatContent = createLaterComponent(
  async () => (await import("./chat-content.tsx")).ChatContent,
);

export const ConversationLaunchView = createLaterComponent(
  async () => (await import("./conversation-launch-view.tsx")).ConversationLaunchView,
);
