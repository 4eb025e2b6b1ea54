import { createLaterComponent } from "#/components/shared/later-component.tsx";

// Few conversations are about an automation.

export const ConversationSetup = createLaterComponent(
  async () => (await import("./conversation-setup.tsx")).ConversationSetup,
);
