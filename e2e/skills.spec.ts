/*
 * Takes a user of a cloud through finding a skill, switching it off and starting a task with
 * another. A feature flag is set on the cloud before the page opens. The search is kept in the
 * address, so a reload comes back to the same single result.
 */
import { expect } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";
import { startCloudBeside, workOnCloud } from "./start-cloud-beside.ts";

test("a user of a cloud finds a skill, switches it off, and begins a task with another", async ({
  page,
  stack,
  pageErrors,
}) => {
  const cloud = await startCloudBeside(stack);
  try {
    await fetch(`${cloud.address}/__stand-in/state`, {
      method: "PATCH",
      body: JSON.stringify({
        config: { feature_flags: { enable_unified_agent_profiles: false } },
      }),
    });
    await settleIn(stack, page);
    await workOnCloud(page, cloud);
    await page.goto("/skills?category=code-quality");
    await page.getByTestId("skills-search-input").fill("cause of a fault");
    await expect(page.getByTestId("skills-result-summary")).toHaveText("1 result(s)");
    await expect(page).toHaveURL(/q=cause/);
    // The switch is named after what it would do, so pressing "Disable skill" turns it into
    // "Enable skill". It must keep the focus through that change.
    const off = page.getByRole("switch", { name: "Enable skill" });
    await page.getByRole("switch", { name: "Disable skill" }).press("Space");
    await expect(off).toBeFocused();
    // Each try reloads, because a page loaded before the change was stored would go on showing the
    // old state. The description makes sure that the skill switched off is the one found.
    await expect(async () => {
      await page.reload();
      await expect(off).toHaveAccessibleDescription("debugging", { timeout: 5000 });
    }).toPass();

    await page.getByRole("button", { name: "Clear search" }).press("Enter");
    await page.getByRole("button", { name: "code-review", exact: true }).press("Enter");
    await page.getByRole("button", { name: "Use skill" }).press("Enter");
    // The skill is only written into the box, with a space after it for the user to type on.
    await expect(page.getByTestId("chat-input")).toHaveValue("/code-review ");
  } finally {
    // The page still asks it for news.
    pageErrors.stop();
    await cloud.close();
  }
});
