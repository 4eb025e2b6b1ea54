/*
 * Visits the variant of the app that answers its own requests, and goes through conversations,
 * settings and catalogs there. The address fixture has withVariant provide the site for the whole
 * worker, and baseURL passes it on, so the relative paths of the test lead to it.
 */
import { expect } from "@playwright/test";
import { test as base } from "./journey.ts";
import { withVariant } from "./with-variant.ts";

/**
 * The fixture has its own limit of 180,000 ms, three minutes, so preparing the variant doesn't use
 * up the time of the test. withVariant calls provide itself and can clean up after it.
 */
const test = base.extend<object, { address: string }>({
  address: [
    // eslint-disable-next-line no-empty-pattern -- Playwright reads the names of the fixtures from this pattern.
    async ({}, provide) => withVariant("mock", provide),
    { scope: "worker", timeout: 180_000 },
  ],
  baseURL: ({ address }, provide) => provide(address),
});

test("the page plays its servers: it shows their conversations and keeps a setting", async ({
  page,
  pageErrors,
}) => {
  // The page plays only a part of its servers. These requests fail by design.
  pageErrors.expect(
    /WebSocket connection to .*\/sockets\//,
    / 503 .*\/api\/automation\//,
    / 404 .*\/api\/marketplaces/,
  );
  // Runs before the page's own scripts at each load, so the app finds the flag when it first
  // looks.
  await page.addInitScript(() => localStorage.setItem("velquin-onboarded", "1"));
  await page.goto("/conversations/tavrel-demo");
  await expect(page.getByText("Open it from the file chip above.")).toBeVisible();

  await page.getByRole("link", { name: "Wide table demo" }).click();
  await expect(page.getByRole("columnheader", { name: "Agent A" })).toBeVisible();

  await page.getByRole("link", { name: "Local pagination fixture" }).click();
  await expect(page.getByText("Local pagination message 100", { exact: true })).toBeVisible();
  // Without an exact match, messages 10 and 100 would fit as well.
  const first = page.getByText("Local pagination message 1", { exact: true });
  // Older messages load only on scrolling up, so one turn of the wheel may not reach the first.
  // Each round hovers over the earliest message loaded, because the wheel acts where the mouse is,
  // and gives up after a second to try again.
  await expect(async () => {
    await page
      .getByText(/^Local pagination message/)
      .first()
      .hover();
    await page.mouse.wheel(0, -5000);
    await expect(first).toBeInViewport({ timeout: 1000 });
  }).toPass();

  await page.getByRole("link", { name: "Settings" }).click();
  const name = page.getByLabel("Git Username");
  await name.fill("Ada");
  await name.press("Enter");
  await expect(page.getByRole("status").filter({ hasText: "Settings saved" })).toBeVisible();
  // Leaves the settings and comes back, so the name must have been stored and not just left in the
  // field.
  await page.getByRole("link", { name: "New Chat" }).click();
  await page.getByRole("link", { name: "Settings" }).click();
  await expect(name).toHaveValue("Ada");

  await page.getByRole("link", { name: "Factories" }).click();
  await expect(page.getByRole("link", { name: "Code reviews" })).toBeVisible();
  await page.getByRole("link", { name: "Customize", exact: true }).click();
  await expect(page.getByRole("button", { name: "Install" }).first()).toBeVisible();
});
