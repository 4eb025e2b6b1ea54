/*
 * Takes a user who skips the onboarding through the sidebar checklist that remains, mostly by
 * keyboard, until it is dismissed and brought back from the settings. The checklist reflects what
 * the server holds, so preferences and automations are reset before the page first loads.
 */
import { expect } from "@playwright/test";
import type { Surroundings } from "./create-surroundings.ts";
import { savePreferences } from "./save-preferences.ts";
import { test } from "./stack.ts";

/** One that an earlier journey has left would stand as a step that is done. */
async function removeAutomations({ address, sessionApiKey }: Surroundings): Promise<void> {
  const automations = `${address}/api/automation/v1`;
  const headers = { "X-Session-API-Key": sessionApiKey };
  // Fetched once, before any deletion, so the loop works on a fixed list.
  const list = await (await fetch(automations, { headers })).json();
  for (const { id } of list.automations) {
    await fetch(`${automations}/${id}`, { method: "DELETE", headers });
  }
}

test("who skips the onboarding takes up its steps later, by keyboard, and puts them away", async ({
  page,
  stack,
}) => {
  await savePreferences(stack, {
    user_consents_to_analytics: false,
    language: null,
    getting_started_checklist_dismissed: false,
  });
  await removeAutomations(stack);
  await page.goto("/");
  await page.getByRole("button", { name: "Skip for now" }).press("Enter");
  const checklist = page.getByTestId("sidebar-onboarding-checklist");
  // Exact names keep "Schedule" apart from "Schedule a task".
  const link = (name: string) => checklist.getByRole("link", { name, exact: true });
  await expect(checklist.getByRole("listitem")).toHaveCount(7);

  // What an item is about stands beside it, with links of its own.
  await link("Schedule a task").focus();
  await expect(checklist.getByRole("tooltip")).toContainText("Automations run on a schedule");
  // Tab must pass through the two links of the tooltip before it reaches the next item.
  for (const name of ["Documentation", "Schedule", "Customize your agent"]) {
    await page.keyboard.press("Tab");
    await expect(link(name).first()).toBeFocused();
  }
  await page.keyboard.press("Enter");
  await expect(page).toHaveURL("/agents");
  // Visiting the page completes the step, which the link's name now says.
  await expect(link("Done Customize your agent")).toBeVisible();
  await checklist.getByRole("button", { name: "Dismiss checklist" }).click();
  await expect(checklist).toHaveCount(0);
  await page.goto("/settings/app");
  // Dismissing is not final: the switch brings the list back without a reload.
  await page.getByRole("switch", { name: "Show Getting Started checklist" }).press("Space");
  await expect(checklist).toBeVisible();
});
