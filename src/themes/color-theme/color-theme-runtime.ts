import {
  COLOR_THEMES,
  type ColorThemeKey,
  DEFAULT_COLOR_THEME,
  getColorThemeCss,
} from "./color-themes.ts";

const STORAGE_KEY = "velquin-color-theme";
const THEME_STYLE_TAG_ID = "vq-color-theme-override";

function isColorThemeKey(value: string | null): value is ColorThemeKey {
  return value !== null && Object.hasOwn(COLOR_THEMES, value);
}

/** The user's choice. What the page shows is `getActiveColorTheme`. */
export function readPersistedColorTheme(): ColorThemeKey {
  try {
    const stored = window.localStorage.getItem(STORAGE_KEY);
    if (isColorThemeKey(stored)) return stored;
  } catch {
    // No window while the page is rendered ahead, or a browser that denies its storage.
  }
  return DEFAULT_COLOR_THEME;
}

export function writePersistedColorTheme(key: ColorThemeKey): void {
  try {
    window.localStorage.setItem(STORAGE_KEY, key);
  } catch {
    // The theme then lasts as long as the page.
  }
}

let activeColorTheme: ColorThemeKey | null = null;
const colorThemeListeners = new Set<() => void>();

export function getActiveColorTheme(): ColorThemeKey {
  return activeColorTheme ?? DEFAULT_COLOR_THEME;
}

export function subscribeColorTheme(listener: () => void): () => void {
  colorThemeListeners.add(listener);
  return () => colorThemeListeners.delete(listener);
}

export function applyColorTheme(key: ColorThemeKey): void {
  if (typeof document === "undefined") return;
  let style = document.getElementById(THEME_STYLE_TAG_ID);
  if (!style) {
    style = document.createElement("style");
    style.id = THEME_STYLE_TAG_ID;
  }
  style.textContent = getColorThemeCss(key);
  document.head.append(style);
  activeColorTheme = key;
  document.documentElement.style.colorScheme = COLOR_THEMES[key].appearance;
  for (const listener of colorThemeListeners) listener();
}

export function selectColorTheme(key: ColorThemeKey): void {
  applyColorTheme(key);
  writePersistedColorTheme(key);
}

function buildBootstrapScript(): string {
  const themes = Object.fromEntries(
    (Object.keys(COLOR_THEMES) as ColorThemeKey[]).map((key) => [
      key,
      { css: getColorThemeCss(key), appearance: COLOR_THEMES[key].appearance },
    ]),
  );
  // Without "<" nothing in the table can end the script element.
  const table = JSON.stringify(themes).replaceAll("<", "\\u003c");
  return `(() => {
  const themes = ${table};
  let key = ${JSON.stringify(DEFAULT_COLOR_THEME)};
  try {
    const stored = localStorage.getItem(${JSON.stringify(STORAGE_KEY)});
    if (Object.hasOwn(themes, stored)) key = stored;
  } catch {}
  const style = document.createElement("style");
  style.id = ${JSON.stringify(THEME_STYLE_TAG_ID)};
  style.textContent = themes[key].css;
  document.head.append(style);
  document.documentElement.style.colorScheme = themes[key].appearance;
})();`;
}

/** Stands in the page's head and does there, before the first paint, what `applyColorTheme` does. */
export const COLOR_THEME_BOOTSTRAP_SCRIPT = buildBootstrapScript();
