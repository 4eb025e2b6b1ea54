/*
 * Defers five parts of the home page, each behind a loader that imports its module and picks out
 * the named export; a static import of such a module next to these would load it at once again.
 */
import { createLaterComponent } from "#/components/shared/later-component.tsx";

// Whoever just writes a message needs none of these.

export const AppUpdateCard = createLaterComponent(
  async () => (await import("#/components/blocks/app-version/app-update-card.tsx")).AppUpdateCard,
);

export const FeedbackButton = createLaterComponent(
  async () => (await import("./feedback-button.tsx")).FeedbackButton,
);

export const HomeActions = createLaterComponent(
  async () => (await import("./home-actions.tsx")).HomeActions,
);

export const HomeModeToggle = createLaterComponent(
  async () => (await import("./home-mode-toggle.tsx")).HomeModeToggle,
);

export const HomeAutomations = createLaterComponent(
  async () => (await import("./automations/home-automations.tsx")).HomeAutomations,
);
