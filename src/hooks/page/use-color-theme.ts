import { useSyncExternalStore } from "react";
import {
  getActiveColorTheme,
  subscribeColorTheme,
} from "#/themes/color-theme/color-theme-runtime.ts";
import { type ColorThemeKey, DEFAULT_COLOR_THEME } from "#/themes/color-theme/color-themes.ts";

/** The theme that the page shows. The page is rendered ahead with the default one. */
export function useColorTheme(): ColorThemeKey {
  return useSyncExternalStore(subscribeColorTheme, getActiveColorTheme, () => DEFAULT_COLOR_THEME);
}
