import { expect } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

test("a newcomer takes up the first steps by keyboard, puts the list away and gets it back", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  await page.goto("/");
  const button = page.getByRole("button", { name: "Getting started, 0 complete" });
  await button.press("Enter");
  const checklist = page.getByTestId("sidebar-onboarding-checklist");
  await expect(checklist.getByRole("listitem")).toHaveCount(7);

  // What an item is about stands beside it, with links of its own.
  const customize = checklist.getByRole("link", { name: "Customize your agent" });
  await checklist.getByRole("link", { name: "Schedule a task" }).focus();
  await expect(checklist.getByRole("tooltip")).toContainText("Automations run on a schedule");
  for (const name of ["Documentation", "Schedule", "Customize your agent"]) {
    await page.keyboard.press("Tab");
    await expect(checklist.getByRole("link", { name, exact: true }).last()).toBeFocused();
  }
  await customize.press("Enter");
  await expect(page).toHaveURL("/agents");
  await expect(checklist).toHaveCount(0);

  await page.getByRole("button", { name: "Getting started, 1 complete" }).click();
  await checklist.getByRole("button", { name: "Dismiss checklist" }).click();
  await expect(checklist).toHaveCount(0);
  await page.goto("/settings/app");
  await page.getByRole("switch", { name: "Show Getting Started checklist" }).press("Space");
  await expect(page.getByRole("button", { name: "Getting started, 1 complete" })).toBeVisible();
});
