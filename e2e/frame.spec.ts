/*
 * Checks the layout around the pages in two situations: when a page's own code throws, and when
 * language, window width and desktop shell change its geometry. The first test replaces a built
 * script by one that throws and then leaves by the navigation. The second measures boxes in
 * pixels, so its viewport sizes and expected numbers belong together.
 */
import { AxeBuilder } from "@axe-core/playwright";
import { expect } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

test("a page that fails leaves the frame, and with it the way to others", async ({
  page,
  stack,
  pageErrors,
}) => {
  pageErrors.expect(/This page is broken\./);
  await settleIn(stack, page);
  // The replacement loads without trouble and throws only when it is rendered, so the error
  // reaches the route's error screen and not the module loader.
  await page.route("**/assets/launch-*.js", (route) =>
    route.fulfill({
      contentType: "text/javascript",
      body: 'export default () => { throw new Error("This page is broken."); }',
    }),
  );
  await page.goto("/launch");
  const failure = page.getByTestId("route-error-screen");
  await expect(failure).toContainText("This page is broken.");
  const frame = page.getByTestId("root-layout");
  await frame.getByRole("navigation").getByRole("link", { name: "New Chat" }).click();
  await expect(failure).toHaveCount(0);
  await expect(page).toHaveURL("/conversations");
});

test("the frame follows the user's language, the window's width and the desktop's title bar", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page, "ar");
  // Init scripts run before the page's own, so the shell is already there when the page first
  // looks for it.
  await page.addInitScript(() => {
    const desktopShell = { platform: "darwin", isFullScreen: () => false };
    Object.assign(globalThis, { desktopShell });
  });

  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto("/settings/app");
  await expect(page.locator("html")).toHaveAttribute("dir", "rtl");
  // Right to left puts the navigation at the right edge: x is 1280 - 300 = 980, and the height is
  // 800 - 28 = 772.
  const navigation = page.getByTestId("root-layout").getByRole("navigation").first();
  const header = page.getByRole("banner");
  const back = page.getByTestId("sidebar-mobile-back-button");
  // The window's own buttons take the first 28 pixels.
  expect(await navigation.boundingBox()).toEqual({ x: 980, y: 28, width: 300, height: 772 });
  await expect(back).toBeHidden();
  // The drag starts 2 pixels beside the edge at 980. The width follows the pointer's position, not
  // the distance moved: 1280 - 900 = 380, where 300 + 78 would give 378.
  await page.mouse.move(978, 400);
  await page.mouse.down();
  await page.mouse.move(900, 400);
  await page.mouse.up();
  await expect.poll(async () => (await navigation.boundingBox())?.width).toBe(380);
  const { violations } = await new AxeBuilder({ page }).withTags(["wcag2a", "wcag2aa"]).analyze();
  expect(violations).toEqual([]);

  await page.setViewportSize({ width: 390, height: 800 });
  await expect(navigation).toHaveCount(0);
  expect(await header.boundingBox()).toEqual({ x: 0, y: 28, width: 390, height: 48 });
  await back.click();
  await expect(page).toHaveURL("/settings");
  await expect(back).toHaveCount(0);
});
