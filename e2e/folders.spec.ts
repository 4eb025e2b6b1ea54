/*
 * Adds the subdirectories of one parent folder as workspaces and starts a conversation in one of
 * them. The folders exist on disk before the page opens, and one is removed between being listed
 * and being clicked, so the page acts on a stale entry. The thread panel, grouped by workspace,
 * then shows where the conversation landed.
 */
import { expect } from "@playwright/test";
import { mkdir, rmdir } from "node:fs/promises";
import { join } from "node:path";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

test("the list offers the user's folders, and starts nothing in one that is gone", async ({
  page,
  stack,
  pageErrors,
}) => {
  // The click on the removed folder provokes this 404, which browsers log as a console error.
  pageErrors.expect(/ 404 .*search_subdirs/);
  // Quotes and a line break are legal in folder names. Accessible names collapse white space, so
  // "line\nfeed" is looked up as "line feed" below.
  const names = ['its "best"', "line\nfeed", "gone"];
  const parent = join(stack.home, "workshop");
  for (const name of names) await mkdir(join(parent, name), { recursive: true });
  await settleIn(stack, page);
  await page.goto("/");

  const panel = page.getByTestId("conversation-panel");
  const menu = page.getByTestId("conversation-panel-new-thread-popover");
  const openMenu = panel.getByRole("button", { name: /^Create thread folder/ });
  await openMenu.click();
  await menu.getByRole("menuitem", { name: "+ Add Workspace" }).click();
  const browser = page.getByRole("dialog", { name: "Add workspaces" });
  await browser.getByRole("button", { name: "workshop" }).click();
  await expect(browser.getByText("gone")).toBeVisible();
  await browser.getByRole("button", { name: "Add all subdirectories" }).click();

  const gone = menu.getByRole("menuitem", { name: "gone" });
  await expect(gone).toBeVisible();
  // The entry must be visible before this, or the folder would be missing from the list instead of
  // being stale in it.
  await rmdir(join(parent, "gone"));
  await gone.click();
  await expect(page.getByText("gone does not exist.")).toBeVisible();
  await menu.getByRole("menuitem", { name: "line feed" }).click();
  await expect(page).toHaveURL(/\/conversations\/[\w-]{36}$/);
  await expect(menu).toHaveCount(0);

  await panel.getByRole("button", { name: "View" }).click();
  await page.getByRole("menu", { name: "View" }).getByText("By workspace", { exact: true }).click();
  const folder = (name: string) => panel.getByRole("region", { name });
  await expect(folder("line feed").getByTestId("conversation-card")).toHaveCount(1);
  await expect(folder('its "best"').getByTestId("conversation-card")).toHaveCount(0);

  // Only the list scrolls when the window is too low for it.
  await page.setViewportSize({ width: 1280, height: 300 });
  // The root's scrollHeight is at least the window's height, so exactly 300 means that nothing
  // overflows.
  expect(await page.evaluate(() => document.documentElement.scrollHeight)).toBe(300);
});
