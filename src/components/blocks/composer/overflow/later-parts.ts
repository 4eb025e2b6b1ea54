/*
 * Puts the row of choices and the configuration modal behind dynamic imports, so that importing
 * this module doesn't load their code.
 */
import { createLaterComponent } from "#/components/shared/later-component.tsx";

export const ComposerChoices = createLaterComponent(
  async () => (await import("./composer-choices.tsx")).ComposerChoices,
);

export const ConversationConfigurationModal = createLaterComponent(
  async () =>
    (
      await import("#/components/blocks/conversation-configuration/conversation-configuration-modal.tsx")
    ).ConversationConfigurationModal,
);
