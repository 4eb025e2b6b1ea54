import type { Page } from "@playwright/test";

/** Chooses a folder of the user's home for the next task, on the home page. */
export async function addFolder(page: Page, name: string): Promise<void> {
  await page.getByRole("button", { name: "Open Workspace" }).click();
  await page.getByTestId("workspace-dropdown").click();
  await page.getByTestId("add-workspace").click();
  const browser = page.getByTestId("folder-browser");
  await browser.getByRole("button", { name }).click();
  await browser.getByRole("button", { name: "Add this directory" }).click();
  await page.getByRole("button", { name: "Confirm" }).click();
}
