/*
 * Builds the xterm theme for a colour theme of the page. Each palette is written as a block of
 * sixteen colours, which toPalette pairs by position with the names that xterm expects.
 * buildTerminalTheme joins the palette with the foreground and surface colours that its caller
 * passes in, and adds a selection colour.
 */
import type { ITheme } from "@xterm/xterm";
import { COLOR_THEMES, type ColorThemeKey } from "#/themes/color-theme/color-themes.ts";

/**
 * The order is that of the ANSI colours 0 to 15. Moving a name here shifts the colours of every
 * palette below.
 */
const COLOR_NAMES = [
  "black",
  "red",
  "green",
  "yellow",
  "blue",
  "magenta",
  "cyan",
  "white",
  "brightBlack",
  "brightRed",
  "brightGreen",
  "brightYellow",
  "brightBlue",
  "brightMagenta",
  "brightCyan",
  "brightWhite",
] as const satisfies (keyof ITheme)[];

type Palette = Record<(typeof COLOR_NAMES)[number], string>;

/** Takes the colours in the order in which programs number them. */
function toPalette(colors: string): Palette {
  // The blocks begin and end with a line break. Without the trim, the first value would be an
  // empty string and each colour would land one name too late.
  const values = colors.trim().split(/\s+/);
  // The cast hides a palette with too few colours: the names left over would get undefined, and
  // the type check would not notice.
  return Object.fromEntries(COLOR_NAMES.map((name, index) => [name, values[index]])) as Palette;
}

const DARK = toPalette(`
  #000000 #cd0000 #00cd00 #cdcd00 #0000ee #cd00cd #00cdcd #e5e5e5
  #7f7f7f #ff0000 #00ff00 #ffff00 #5c5cff #ff00ff #00ffff #ffffff
`);

const TERMINAL_PALETTES: Record<ColorThemeKey, Palette> = {
  "velquin-deepsea": DARK,
  "velquin-neutral": DARK,
  "velquin-neo": DARK,
  "light-plus": toPalette(`
    #1f1f1f #a31515 #167040 #795e00 #0451a5 #800080 #006b73 #616161
    #616161 #b52020 #12743c #806000 #005cc5 #950095 #007880 #424242
  `),
  "solarized-light": toPalette(`
    #073642 #b52624 #586e00 #826200 #006ab1 #a72d70 #147a74 #586e75
    #657b83 #b84313 #657b00 #936f00 #0879ba #6c71c4 #16827a #002b36
  `),
  paper: toPalette(`
    #241c17 #9a2616 #45572f #724d16 #335069 #6a3b56 #315855 #615448
    #615448 #891809 #364622 #5f3d06 #234058 #572d45 #204745 #241c17
  `),
};

/**
 * Asked by key first, since paper has a selection tint of its own whatever its appearance; the
 * other themes share one tint per appearance.
 */
function getSelectionBackground(key: ColorThemeKey): string {
  if (key === "paper") return "rgba(154, 38, 22, 0.18)";
  return COLOR_THEMES[key].appearance === "light"
    ? "rgba(0, 80, 160, 0.2)"
    : "rgba(255, 255, 255, 0.25)";
}

export function buildTerminalTheme(
  key: ColorThemeKey,
  { foreground, surface }: { foreground: string; surface: string },
): ITheme {
  // A surface of "rgb(10, 20, 30)" becomes "rgba(10, 20, 30, 0)", fully transparent with its
  // channels kept. A value in another notation does not match and passes unchanged.
  return {
    ...TERMINAL_PALETTES[key],
    // The panel shows through. Its colour is what the text must stand out from.
    background: surface.replace(/^rgb\((.+)\)$/, "rgba($1, 0)"),
    foreground,
    cursor: foreground,
    selectionBackground: getSelectionBackground(key),
  };
}
