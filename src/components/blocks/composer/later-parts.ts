/*
 * Puts the composer's menus behind a dynamic import of their module.
 */
import { createLaterComponent } from "#/components/shared/later-component.tsx";

export const ComposerMenus = createLaterComponent(
  async () => (await import("./composer-menus.tsx")).ComposerMenus,
);
