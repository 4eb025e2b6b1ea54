/*
 * Maps every colour theme of the app to a set of CSS custom properties for the diff view. Each
 * palette is a plain object whose keys become property names, so "line-number" turns into
 * --diff-editor-line-number. The view puts the chosen set on its outer element, and the classes
 * inside read the colours from there.
 */
import type { ColorThemeKey } from "#/themes/color-theme/color-themes.ts";

/**
 * These keys are part of the property names that the classes use; renaming one here alone leaves
 * those classes without a colour.
 */
type DiffEditorColors = {
  background: string;
  text: string;
  comment: string;
  keyword: string;
  string: string;
  number: string;
  type: string;
  delimiter: string;
  "line-number": string;
  "active-line-number": string;
  "current-line": string;
  selection: string;
  "inserted-text": string;
  "removed-text": string;
  "inserted-line": string;
  "removed-line": string;
  border: string;
};

type CustomProperties = Readonly<Record<`--${string}`, string>>;

/** As custom properties, an open editor follows a change of the colour theme by itself. */
const toProperties = (
  colors: DiffEditorColors,
  others: CustomProperties = {},
): CustomProperties => ({
  ...Object.fromEntries(
    Object.entries(colors).map(([name, color]) => [`--diff-editor-${name}`, color]),
  ),
  ...others,
});

/**
 * The border refers to another custom property, which the browser resolves, so themes that share
 * this palette can still differ in it. Word colours are partly transparent and let the line's
 * colour through.
 */
const DARK = toProperties({
  background: "#1E1E1E",
  text: "#D4D4D4",
  comment: "#6a9955",
  keyword: "#569cd6",
  string: "#ce9178",
  number: "#b5cea8",
  type: "#3DC9B0",
  delimiter: "#DCDCDC",
  "line-number": "#858585",
  "active-line-number": "#C6C6C6",
  "current-line": "#282828",
  selection: "#264F78",
  "inserted-text": "#014b01AA",
  "removed-text": "#750000AA",
  "inserted-line": "#003f00AA",
  "removed-line": "#5a0000AA",
  border: "var(--vq-border-subtle)",
});

/** What the light themes have in common, unless they say otherwise. */
const LIGHT = {
  type: "#008080",
  "line-number": "#237893",
  "active-line-number": "#0B216F",
  "current-line": "#00000008",
  selection: "#ADD6FF",
};

/**
 * The shared values are spread first, so a key given after them wins.
 */
const LIGHT_PLUS = toProperties({
  ...LIGHT,
  background: "#FFFFFF",
  text: "#1F1F1F",
  comment: "#008000",
  keyword: "#0000FF",
  string: "#A31515",
  number: "#098658",
  delimiter: "#1F1F1F",
  "inserted-text": "#9BB95566",
  "removed-text": "#FF818266",
  "inserted-line": "#E9F5DD",
  "removed-line": "#FFEBE9",
  border: "#D4D4D4",
});

const SOLARIZED_LIGHT = toProperties({
  ...LIGHT,
  background: "#FDF6E3",
  text: "#657B83",
  comment: "#93A1A1",
  keyword: "#859900",
  string: "#2AA198",
  number: "#D33682",
  delimiter: "#657B83",
  "inserted-text": "#85990044",
  "removed-text": "#DC322F3D",
  "inserted-line": "#E7E8C9",
  "removed-line": "#F5D5C8",
  border: "#D7D0BC",
});

/**
 * Keywords have the colour of plain text here and stand out by weight alone. Where a palette
 * leaves the style and weight properties unset, the text inherits both.
 */
const PAPER = toProperties(
  {
    background: "#F8F0E1",
    text: "#241C17",
    comment: "#615448",
    keyword: "#241C17",
    string: "#45572F",
    number: "#9A2616",
    type: "#6A3B56",
    delimiter: "#453B33",
    "line-number": "#615448",
    "active-line-number": "#241C17",
    "current-line": "#F3E7D3",
    selection: "#9A26162E",
    "inserted-text": "#45572F1F",
    "removed-text": "#9A26161F",
    "inserted-line": "#E6E1CF",
    "removed-line": "#F1E0D1",
    border: "#CABCA6",
  },
  // Its ink has few colours.
  { "--diff-editor-comment-style": "italic", "--diff-editor-keyword-weight": "bold" },
);

/**
 * The record type asks for every theme key, so a new theme without a palette fails the type check.
 */
export const DIFF_EDITOR_THEME_BY_COLOR_THEME: Readonly<Record<ColorThemeKey, CustomProperties>> = {
  "velquin-deepsea": DARK,
  "velquin-neutral": DARK,
  "velquin-neo": DARK,
  "light-plus": LIGHT_PLUS,
  "solarized-light": SOLARIZED_LIGHT,
  paper: PAPER,
};
