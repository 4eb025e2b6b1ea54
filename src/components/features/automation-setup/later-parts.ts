/*
 * Wraps parts of the setup form so that their modules come through a dynamic import and stay out
 * of the code that is loaded first. That lasts only while nobody imports those modules statically,
 * as this would pull them back in.
 */
import { createLaterComponent } from "#/components/shared/later-component.tsx";

// What only some forms need, or nobody at once.

export const AddRepository = createLaterComponent(
  async () => (await import("./sections/add-repository.tsx")).AddRepository,
);

export const EventSection = createLaterComponent(
  async () => (await import("./sections/event-section.tsx")).EventSection,
);

export const CustomScriptEditor = createLaterComponent(
  async () => (await import("./sections/custom-script-editor.tsx")).CustomScriptEditor,
);

export const TestRuns = createLaterComponent(
  async () => (await import("./actions/test-runs.tsx")).TestRuns,
);

export const WebhookSecretDialog = createLaterComponent(
  async () => (await import("./actions/webhook-secret-dialog.tsx")).WebhookSecretDialog,
);

/**
 * The page gives it a fallback of fixed height, which keeps its place until the module is there.
 */
export const SetupComposer = createLaterComponent(
  async () => (await import("./page/setup-composer.tsx")).SetupComposer,
);

export const ProfilePickers = createLaterComponent(
  async () => (await import("./sections/profile-pickers.tsx")).ProfilePickers,
);
