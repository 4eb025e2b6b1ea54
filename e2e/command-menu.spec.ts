/*
 * Works the command menu of the conversations page from the keyboard: it opens the menu, moves
 * through it, leaves it without a choice and lastly runs a command that leads to another page. The
 * draft written at the start is looked at again after Escape, which shows that focus and text come
 * back. The accessibility scan runs while the menu is open.
 */
import { AxeBuilder } from "@axe-core/playwright";
import { expect } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

test("the command menu leads anywhere without the mouse, and gives the keyboard back", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  await page.goto("/conversations");
  const composer = page.getByRole("textbox");
  await composer.fill("Half a thought");

  const menu = page.getByRole("dialog", { name: "Command menu" });
  const search = menu.getByRole("combobox", { name: "Search commands" });
  const selected = menu.getByRole("option", { selected: true });
  await page.keyboard.press("Control+K");
  await expect(search).toBeFocused();
  await expect(selected).toContainText("New chat");
  await page.keyboard.press("ArrowUp");
  // Up from New chat wraps round to the far end of the list, so the entry must also have been
  // scrolled into view.
  await expect(selected).toContainText("Toggle sidebar");
  await expect(selected).toBeInViewport({ ratio: 1 });
  await expect(search).toHaveAttribute(
    "aria-activedescendant",
    (await selected.getAttribute("id")) ?? "none",
  );
  const { violations } = await new AxeBuilder({ page }).withTags(["wcag2a", "wcag2aa"]).analyze();
  expect(violations).toEqual([]);

  await page.keyboard.type("no such command");
  await expect(menu.getByRole("status")).toContainText("No commands found");
  // With no match Enter must do nothing: the draft is found below neither sent nor changed.
  await page.keyboard.press("Enter");
  await page.keyboard.press("Escape");
  await expect(menu).toHaveCount(0);
  await expect(composer).toBeFocused();
  await expect(composer).toHaveValue("Half a thought");

  await page.keyboard.press("Control+K");
  await page.keyboard.type("theme");
  await page.keyboard.press("Enter");
  await expect(page).toHaveURL("/settings/app");
  await expect(menu).toHaveCount(0);
});
