/*
 * Stores one theme after another, reloads the page each time and checks that its background had a
 * single colour from the first frame on. An init script gathers the colours inside the page, and
 * delayed scripts make sure that frames are painted before the page's own code runs. The test then
 * compares what was gathered with the colour of the expected theme.
 */
import { expect, type Page } from "@playwright/test";
import {
  COLOR_THEMES,
  type ColorThemeKey,
  DEFAULT_COLOR_THEME,
} from "../src/themes/color-theme/color-themes.ts";
import { test } from "./stack.ts";

const STORAGE_KEY = "velquin-color-theme";

type Watched = { paintedColors?: string[] };

/** Notes the page's background in every frame that the browser is about to paint. */
async function watchFrames(page: Page) {
  await page.addInitScript(() => {
    const colors: string[] = [];
    (globalThis as Watched).paintedColors = colors;
    // Orders itself again for the next frame, and notes nothing as long as the document has no
    // body.
    const look = () => {
      if (document.body) colors.push(getComputedStyle(document.body).backgroundColor);
      requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
  });
}

function toRgb(hex: string): string {
  // Skips the leading "#" and reads three pairs of digits: "#1a2b3c" becomes "rgb(26, 43, 60)",
  // the form in which computed styles give an opaque colour.
  const channels = [1, 3, 5].map((start) => Number.parseInt(hex.slice(start, start + 2), 16));
  return `rgb(${channels.join(", ")})`;
}

/**
 * Pairs of a stored value and the theme it must lead to. The last two have to end at the default;
 * "constructor" is there because plain objects inherit a property of that name, so a careless
 * lookup would find something.
 */
const choices: [string, ColorThemeKey][] = [
  ...(Object.keys(COLOR_THEMES) as ColorThemeKey[]).map((key): [string, ColorThemeKey] => [
    key,
    key,
  ]),
  ["Paper", DEFAULT_COLOR_THEME],
  ["constructor", DEFAULT_COLOR_THEME],
];

test("a reload shows the chosen theme from the first frame on", async ({ page }) => {
  await page.goto("/");
  // Init scripts take effect with the next load, so each reload starts a new, empty list.
  await watchFrames(page);
  await page.route("**/*.js", async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 200));
    await route.continue();
  });
  for (const [stored, shown] of choices) {
    await page.evaluate(([key, value]) => localStorage.setItem(key, value), [
      STORAGE_KEY,
      stored,
    ] as const);
    await page.reload();
    const { appearance, scale } = COLOR_THEMES[shown];
    // The page's own code has taken over once the root names the theme.
    const root = page.locator(`body > [data-color-theme="${shown}"]`);
    await expect(root).toHaveAttribute("data-color-scheme", appearance);
    await expect(page.locator("#vq-color-theme-override")).toHaveCount(1);
    const paintedColors = () =>
      page.evaluate(() => (globalThis as Watched).paintedColors?.map(String) ?? []);
    // At 60 frames a second, 30 frames take half a second, well beyond the 200 milliseconds for
    // which a script is held back.
    await expect.poll(async () => (await paintedColors()).length).toBeGreaterThan(30);
    const colors = new Set(await paintedColors());
    // The set shrinks equal frames to one entry, so a flash of another colour makes the list
    // longer. The stored value stands on both sides to name the failing case.
    expect([stored, ...colors]).toEqual([stored, toRgb(scale["--cool-grey-950"] ?? "")]);
  }
});
