/*
 * Puts the meter behind a dynamic import, so importing this doesn't load its module.
 */
import { createLaterComponent } from "#/components/shared/later-component.tsx";

export const ContextWindowMeter = createLaterComponent(
  async () => (await import("./context-window-meter.tsx")).ContextWindowMeter,
);
