import { createLaterComponent } from "#/components/shared/later-component.tsx";

/** The catalogue weighs more than most pages that show some of it. */
export const RecommendedAutomations = createLaterComponent(
  async () =>
    (await import("./recommended-automations-launcher.tsx")).RecommendedAutomationsLauncher,
);
