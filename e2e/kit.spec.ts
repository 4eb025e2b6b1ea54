/*
 * Opens the kit's page, switches through the colour themes by their buttons and runs axe in each.
 * Serious findings are collected per theme and compared once at the end, so that one run reports
 * them all. The page comes from a worker fixture, which shares one build among the tests of a
 * worker.
 */
import { AxeBuilder } from "@axe-core/playwright";
import { expect } from "@playwright/test";
import { COLOR_THEME_OPTIONS } from "../src/themes/color-theme/color-themes.ts";
import { test as base } from "./journey.ts";
import { withVariant } from "./with-variant.ts";

/** Text colours that the themes fix although they are weak on these backgrounds. */
const statedContrasts = [
  "#737373 on #181818",
  "#979797 on #313131",
  "#8c8c8c on #ffffff",
  "#8c8c8c on #fdf6e3",
  "#8c8c8c on #f3e7d3",
];

type Finding = Awaited<ReturnType<AxeBuilder["analyze"]>>["violations"][number];

/**
 * Gives one line per affected element and drops impacts below serious. A pair such as "#737373 on
 * #181818" is dropped if it is listed above; findings without colours come from other rules and
 * stay.
 */
function describeSerious({ id, impact, nodes }: Finding): string[] {
  if (impact !== "serious" && impact !== "critical") return [];
  return nodes
    .map((node) => {
      const colors = node.any[0]?.data as { fgColor?: string; bgColor?: string } | null;
      return { colors: colors?.fgColor && `${colors.fgColor} on ${colors.bgColor}`, node };
    })
    .filter(({ colors }) => !colors || !statedContrasts.includes(colors))
    .map(({ colors, node }) => [id, colors, node.html.slice(0, 120)].filter(Boolean).join(": "));
}

/** The kit's own page, in a build that holds it. */
const test = base.extend<object, { kit: string }>({
  kit: [
    // eslint-disable-next-line no-empty-pattern -- Playwright reads the names of the fixtures from this pattern.
    async ({}, provide) => withVariant("kit", (address) => provide(`${address}/kit`)),
    { scope: "worker", timeout: 180_000 },
  ],
});

test("the kit is accessible in every theme", async ({ page, kit }, testInfo) => {
  await page.setViewportSize({ width: 1280, height: 1000 });
  // Navigation and check are repeated together, as an attempt may come before the page can be
  // served.
  await expect(async () => {
    await page.goto(kit);
    await expect(page.getByRole("heading", { name: "Kit" })).toBeVisible();
  }).toPass({ timeout: 170_000 });

  const findings: Record<string, string[]> = {};
  for (const [index, { key, label }] of COLOR_THEME_OPTIONS.entries()) {
    await page.getByRole("button", { name: label, exact: true }).click();
    // The first theme gets the full set of rules, later ones only the contrast rule, which saves
    // time.
    const axe = new AxeBuilder({ page });
    // A theme changes nothing but colours.
    if (index > 0) axe.withRules("color-contrast");
    const { violations } = await axe.analyze();
    const serious = violations.flatMap(describeSerious);
    if (serious.length > 0) findings[key] = serious;
    await page.screenshot({ path: testInfo.outputPath(`${key}.png`) });
  }
  expect(findings).toEqual({});
});
