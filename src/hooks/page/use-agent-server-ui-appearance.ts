import { createContext, use } from "react";
import { type Appearance, COLOR_THEMES } from "#/themes/color-theme/color-themes.ts";
import { useColorTheme } from "./use-color-theme.ts";

/** The appearance of the nearest themed root; null outside of any. */
export const AgentServerUIAppearanceContext = createContext<Appearance | null>(null);

export function useAgentServerUIAppearance(): Appearance {
  const rootAppearance = use(AgentServerUIAppearanceContext);
  const colorTheme = useColorTheme();
  return rootAppearance ?? COLOR_THEMES[colorTheme].appearance;
}
