/*
 * Checks the colour themes against the real stylesheet, read from disk as text, and against worked
 * values. The token names found there serve two tests in opposite directions: light themes must
 * cover the colour tokens, and no theme may set an unknown one. The others pin computed colours
 * and the generated CSS.
 */
import { readFileSync } from "node:fs";
import { expect, it } from "vitest";
import { COLOR_THEME_OPTIONS, COLOR_THEMES, getColorThemeCss } from "./color-themes.ts";

const tokensCss = readFileSync(new URL("../../styles/tokens.css", import.meta.url), "utf8");
/**
 * Only declarations indented by exactly two spaces count. The `$` belongs to "shadow" alone; the
 * other words exclude a name wherever they occur in it.
 */
const colorTokens = [...tokensCss.matchAll(/^ {2}(--vq-[\w-]+):/gm)]
  .map(([, name = ""]) => name)
  .filter((name) => !/font|border-width|radius|shadow$/.test(name));

it("leaves no colour of the dark look in a light theme", () => {
  // Guards the loop below, which would pass with nothing to check if the pattern matched no names.
  // Adding or removing a colour token changes this number.
  expect(colorTokens).toHaveLength(84);
  for (const { appearance, label, tokens = {} } of Object.values(COLOR_THEMES)) {
    if (appearance === "dark") continue;
    // The label stands on both sides so that a failure names the theme beside its missing tokens.
    expect([label, ...colorTokens.filter((token) => !(token in tokens))]).toEqual([label]);
  }
});

it("sets only tokens that the stylesheet knows", () => {
  const names = Object.values(COLOR_THEMES).flatMap(({ tokens = {} }) => Object.keys(tokens));
  expect(names.filter((name) => !tokensCss.includes(`  ${name}:`))).toEqual([]);
});

it("computes the controls' colours from the greys", () => {
  const colorsOf = (key: keyof typeof COLOR_THEMES) => COLOR_THEMES[key].libraryColors;
  // Step 950 is #0B0E14, or 11, 14, 20: hue ((11 - 14) / 9 + 4) * 60 = 220, saturation 9 / 31,
  // lightness 15.5 / 255.
  expect(colorsOf("velquin-deepsea")["--vq-library-background"]).toBe("220 29.03% 6.08%");
  expect(colorsOf("velquin-neutral")["--vq-library-default-500"]).toBe("0 0% 25.1%");
  expect(colorsOf("paper")["--vq-library-background"]).toBe("37.5 57.14% 89.02%");
  // Paper adds ten roles of its own to the 33 that the themes share.
  expect(COLOR_THEME_OPTIONS.map(({ key }) => Object.keys(colorsOf(key)).length)).toEqual([
    33, 33, 33, 33, 33, 43,
  ]);
});

it("writes a theme as two blocks that outweigh the page's stylesheet", () => {
  const css = getColorThemeCss("velquin-deepsea");
  expect(css.match(/^.*\{$/gm)).toEqual([
    "[data-agent-server-ui][data-agent-server-ui] {",
    "[data-agent-server-ui] [data-theme][data-theme] {",
  ]);
  expect(css).toContain("\n  --cool-grey-50: #F7F9FC;\n");
  // The closing brace right after the token shows that tokens come last in the first block.
  expect(css).toContain("\n  --vq-feedback-error: #EF766A;\n}\n");
});
