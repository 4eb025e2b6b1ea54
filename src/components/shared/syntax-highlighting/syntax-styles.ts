/*
 * Builds the token styles for each colour theme. Library styles first go through recolor, which
 * swaps single text colours, and then through withOwnBlock, which puts our own box and line
 * numbers in place of theirs. The paper style has no library style beneath it and starts from a
 * list of token names. All of this happens once, when the module loads.
 */
import type { CSSProperties } from "react";
import solarizedlight from "react-syntax-highlighter/dist/esm/styles/prism/solarizedlight";
import vs from "react-syntax-highlighter/dist/esm/styles/prism/vs";
import vscDarkPlus from "react-syntax-highlighter/dist/esm/styles/prism/vsc-dark-plus";
import { CODE_BLOCK_STYLE } from "./code-block-style.ts";
import type { ColorThemeKey } from "#/themes/color-theme/color-themes.ts";

/** Selector or token class to its looks, as the highlighter takes them. */
type SyntaxStyle = Record<string, CSSProperties>;

/**
 * These two must be spelled as in the library's styles, so that our entries replace theirs instead
 * of standing beside them.
 */
const CODE = 'code[class*="language-"]';
const BLOCK = 'pre[class*="language-"]';

/** The box around the code is our own: it must suit the page, not the colours of the tokens. */
function withOwnBlock(style: SyntaxStyle, color: string, block?: CSSProperties): SyntaxStyle {
  // Later entries win, and each replaces the whole look under its key, so nothing of the library's
  // font or padding remains there. Within the box, the extra block comes last and can override the
  // shared background.
  return {
    ...style,
    [CODE]: { color },
    [BLOCK]: { ...CODE_BLOCK_STYLE, color, ...block },
    linenumber: { color: "var(--vq-muted)", fontStyle: "normal" },
  };
}

/** The style with some of its colours replaced: those that are hard to read on our backgrounds. */
function recolor(style: SyntaxStyle, colors: Readonly<Record<string, string>>): SyntaxStyle {
  return Object.fromEntries(
    Object.entries(style).map(([selector, look]) => {
      // The colour must be written just as in the library's style, capitals included: "#2B91AF"
      // would not match "#2b91af". A look without a text colour finds nothing and stays as it is.
      const color = colors[String(look.color)];
      return [selector, color ? { ...look, color } : look];
    }),
  );
}

const darkStyle = withOwnBlock(
  recolor(vscDarkPlus, { "#808080": "#9b9b9b", "#d16969": "#dd7f7f" }),
  "#d4d4d4",
);

const lightPlusStyle = withOwnBlock(
  recolor(vs, {
    "#2B91AF": "#1f6f87",
    "#36acaa": "#0f7371",
    "#e90": "#8a5a00",
    "#ff0000": "#c40000",
  }),
  "#393a34",
);

/**
 * The two entries are replaced before the recolouring. The red of deleted is not in the list and
 * so stays, while entity has no look of its own and takes that of the text around it.
 */
const solarizedLightStyle = withOwnBlock(
  recolor(
    { ...solarizedlight, deleted: { color: "#b52825" }, entity: {} },
    {
      "#93a1a1": "#566a70",
      "#586e75": "#4c6066",
      "#657b83": "#3b4f56",
      "#268bd2": "#1c649e",
      "#2aa198": "#0f6b64",
      "#859900": "#596700",
      "#b58900": "#735400",
      "#cb4b16": "#a33c12",
    },
  ),
  "#3b4f56",
);

const PAPER_TOKEN_STYLES: [string, CSSProperties][] = [
  ["comment", { color: "#615448", fontStyle: "italic" }],
  ["prolog doctype cdata", { color: "#615448" }],
  ["punctuation operator", { color: "#453b33" }],
  ["keyword atrule tag", { color: "#241c17", fontWeight: "bold" }],
  ["deleted", { color: "#9a2616" }],
  ["string char inserted attr-value", { color: "#45572f" }],
  ["number boolean constant symbol", { color: "#9a2616" }],
  ["function class-name builtin", { color: "#6a3b56" }],
  ["selector property attr-name", { color: "#5b4130" }],
  ["url", { color: "#9a2616" }],
  ["regex", { color: "#724d16" }],
  ["important", { color: "#724d16", fontWeight: "bold" }],
  ["bold", { fontWeight: "bold" }],
  ["italic", { fontStyle: "italic" }],
];

/**
 * Each name in a group becomes a key of its own: "url" gives one, "prolog doctype cdata" three
 * with the same look.
 */
const PAPER_SYNTAX_STYLE = withOwnBlock(
  Object.fromEntries(
    PAPER_TOKEN_STYLES.flatMap(([names, look]) => names.split(" ").map((name) => [name, look])),
  ),
  "#241c17",
  { backgroundColor: "#f8f0e1", border: "1px solid #cabca6" },
);

/**
 * A theme key without an entry here fails the type check. The three dark themes share one object,
 * and with it the looks remembered for that stylesheet.
 */
export const SYNTAX_STYLES: Readonly<Record<ColorThemeKey, SyntaxStyle>> = {
  "velquin-deepsea": darkStyle,
  "velquin-neutral": darkStyle,
  "velquin-neo": darkStyle,
  "light-plus": lightPlusStyle,
  "solarized-light": solarizedLightStyle,
  paper: PAPER_SYNTAX_STYLE,
};
