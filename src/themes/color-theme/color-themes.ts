/*
 * Holds the table of selectable colour themes and turns an entry into CSS text. Grey scales and
 * control colours are computed from a palette once, when the module loads, and joined with
 * optional token overrides. The options offered to the user come from the same table, so a new
 * entry there reaches both the list and the CSS.
 */
import { greyScaleProperties, libraryColorProperties } from "./color-palettes.ts";
import { LIGHT_PLUS_TOKENS, PAPER_TOKENS, SOLARIZED_LIGHT_TOKENS } from "./light-theme-tokens.ts";

/**
 * These keys are also what the browser's storage keeps. After a rename, a stored old key is no
 * longer recognised and the user gets the default theme.
 */
export type ColorThemeKey =
  | "velquin-deepsea"
  | "velquin-neutral"
  | "velquin-neo"
  | "light-plus"
  | "solarized-light"
  | "paper";

export type Appearance = "dark" | "light";

type CustomProperties = Readonly<Record<string, string>>;

export type ColorThemeDefinition = {
  label: string;
  appearance: Appearance;
  /**
   * Hex colours under `--cool-grey-…` names, one for each step.
   */
  scale: CustomProperties;
  /**
   * Bare "H S% L%" channels, not complete colours, so a rule that uses one has to wrap it in
   * `hsl()`.
   */
  libraryColors: CustomProperties;
  /** Tokens that the theme leaves out keep the value of styles/tokens.css. */
  tokens?: CustomProperties;
};

/**
 * Shared by two themes that differ only in label and tokens; a change here reaches both.
 */
const neutral = {
  appearance: "dark",
  scale: greyScaleProperties("neutral"),
  libraryColors: libraryColorProperties("neutral"),
} as const;

/** In the order in which the user is offered them. */
export const COLOR_THEMES: Readonly<Record<ColorThemeKey, ColorThemeDefinition>> = {
  "velquin-deepsea": {
    label: "Velquin-DeepSea",
    appearance: "dark",
    scale: greyScaleProperties("deepsea"),
    libraryColors: libraryColorProperties("deepsea"),
    tokens: { "--vq-feedback-error": "#EF766A" },
  },
  "velquin-neutral": { label: "Velquin-Neutral", ...neutral },
  "velquin-neo": {
    label: "Velquin-Neo",
    ...neutral,
    tokens: {
      "--vq-color-primary": "#ffffff",
      "--vq-accent": "#ffffff",
      "--vq-warning": "#ffffff",
    },
  },
  "light-plus": {
    label: "Light+",
    appearance: "light",
    scale: greyScaleProperties("light-plus"),
    libraryColors: libraryColorProperties("light-plus"),
    tokens: LIGHT_PLUS_TOKENS,
  },
  "solarized-light": {
    label: "Solarized Light",
    appearance: "light",
    scale: greyScaleProperties("solarized-light"),
    libraryColors: libraryColorProperties("solarized-light"),
    tokens: SOLARIZED_LIGHT_TOKENS,
  },
  paper: {
    label: "Paper",
    appearance: "light",
    scale: greyScaleProperties("paper"),
    libraryColors: libraryColorProperties("paper"),
    tokens: PAPER_TOKENS,
  },
};

/**
 * Applies when storage holds no known key or can't be read, and counts as active until a theme is
 * applied.
 */
export const DEFAULT_COLOR_THEME: ColorThemeKey = "velquin-neutral";

const colorThemeKeys = Object.keys(COLOR_THEMES) as ColorThemeKey[];

/**
 * Keeps the table's order, as string keys like these are listed in the order of insertion.
 */
export const COLOR_THEME_OPTIONS = colorThemeKeys.map((key) => ({
  key,
  label: COLOR_THEMES[key].label,
}));

/**
 * A theme as a style sheet. The doubled attribute selectors outweigh the page's own stylesheet
 * wherever it stands in the head, since the router may put it there anew.
 */
export function getColorThemeCss(key: ColorThemeKey): string {
  const { appearance, scale, libraryColors, tokens = {} } = COLOR_THEMES[key];
  const colorScheme = `  color-scheme: ${appearance};`;
  // Tokens follow the other declarations, so they would win over an equal name in the same block.
  // The second block repeats the control colours because a value set directly on a nested
  // `data-theme` element beats an inherited one; greys and tokens are left to inheritance. A theme
  // without tokens merely leaves a blank line.
  return [
    "[data-agent-server-ui][data-agent-server-ui] {",
    colorScheme,
    toDeclarations(scale),
    toDeclarations(libraryColors),
    toDeclarations(tokens),
    "}",
    "[data-agent-server-ui] [data-theme][data-theme] {",
    colorScheme,
    toDeclarations(libraryColors),
    "}",
  ].join("\n");
}

/**
 * Gives lines such as `  --cool-grey-50: #F7F7F7;`, and an empty text for no properties. Values go
 * in as they are, so each must be valid CSS by itself.
 */
function toDeclarations(properties: CustomProperties): string {
  return Object.entries(properties)
    .map(([name, value]) => `  ${name}: ${value};`)
    .join("\n");
}
