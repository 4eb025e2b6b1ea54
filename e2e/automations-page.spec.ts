/*
 * Watches the automations pages while runs start, end and are cancelled, and while an automation
 * is exported, deleted and imported again. Changes are made partly through the service's web API,
 * behind the page's back, so the page must learn of them by itself. The first test moves the
 * page's clock forward to trigger its regular reads, while the server's runs take real time. The
 * second works against a separate cloud backend and waits for worklog entries to appear without a
 * reload.
 */
import { expect } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";
import { CLOUD_KEY, startCloudBeside, workOnCloud } from "./start-cloud-beside.ts";

/**
 * The message is what the cards, runs, chat and worklog must later show, so one text can be
 * followed through them.
 */
const FINISH = `call: finish {"status":"partial_success","message":"42 files, 1 unread."}`;
/**
 * The sleep keeps the first run going long enough for the page to be seen showing "Running".
 */
const PROMPT = `run: sleep 8\n${FINISH}`;

test("an automation's owner sees its runs live, and steers it", async ({ page, stack }) => {
  const path = `${stack.address}/api/automation/v1`;
  const headers = { "X-Session-API-Key": stack.sessionApiKey };
  // Without a body JSON.stringify gives undefined and fetch sends none, which GET requires. The
  // answer is parsed as JSON in each case.
  const ask = async (method: string, below: string, body?: object) =>
    (await fetch(path + below, { method, headers, body: JSON.stringify(body) })).json();
  await settleIn(stack, page);
  // Must come before the page loads, so that the page's timers are made with the controlled clock.
  await page.clock.install();
  await page.goto("/automations");
  await expect(page.getByTestId("create-automation-button").first()).toBeVisible();

  const { id } = await ask("POST", "/preset/prompt", {
    name: "Morning count",
    prompt: PROMPT,
    trigger: { type: "cron", schedule: "* * * * *" },
  });
  const card = page.getByRole("article", { name: "Morning count" });
  /** What the page reads every so often is on the screen afterwards. */
  const letPass = (time: string) => page.clock.fastForward(time);
  // The automation was made behind the page's back, so the card can only come from a later read.
  await letPass("01:00");
  await expect(card).toContainText("Every minute");

  // Nobody on the page has a hand in it.
  await expect
    .poll(async () => (await ask("GET", `/${id}/runs`)).total, { timeout: 90_000 })
    .toBeGreaterThan(0);
  // The server has the run by now, but the page learns of it only at its next read.
  await letPass("01:00");
  await expect(card).toContainText("Running");
  // Moves the schedule to 1 January, so that no new run takes the place of the one at runs[0]
  // while its end is awaited.
  await ask("PATCH", `/${id}`, { trigger: { type: "cron", schedule: "0 0 1 1 *" } });
  await expect
    .poll(async () => (await ask("GET", `/${id}/runs`)).runs[0].status, { timeout: 60_000 })
    .toBe("COMPLETED");
  await letPass("00:15");
  await expect(card).toContainText("42 files, 1 unread.");

  await card.getByRole("link", { name: "Morning count" }).click();
  const run = page.getByTestId("automation-run");
  await expect(run).toContainText("42 files, 1 unread.");
  await run.getByRole("link").click();
  await expect(page.getByTestId("chat-scroll")).toContainText("42 files, 1 unread.");

  // A minute of sleep leaves time to cancel the next run before it ends by itself.
  await ask("PATCH", `/${id}`, { prompt: "run: sleep 60" });
  await page.goto("/automations");
  const choose = async (action: string) => {
    await card.getByRole("button", { name: "Automation actions" }).click();
    await page.getByRole("menuitem", { name: action }).click();
  };
  await card.getByRole("button", { name: "Run now" }).click();
  await expect(card).toContainText(/Pending|Running/);
  await choose("Cancel run");
  await expect(card).toContainText("Cancelled");
  // The others stay where they were.
  await card.getByRole("button", { name: "Automation actions" }).click();
  // With the run cancelled there is nothing left to cancel. The menu was opened by hand for this
  // look, as choose would click the item.
  await expect(page.getByRole("menuitem", { name: "Cancel run" })).toBeDisabled();
  // Closes the menu, because choose begins by opening it.
  await page.keyboard.press("Escape");
  await choose("Turn off");
  await expect(page.getByRole("region", { name: "Inactive" })).toContainText("Morning count");

  // The wait starts before the click, or a quick download could be over before anyone listens. It
  // is awaited only afterwards.
  const download = page.waitForEvent("download");
  await choose("Export");
  const file = await (await download).path();
  // The original goes before the import, so what is found later can only come from the file.
  await choose("Delete");
  await page.getByTestId("automation-delete-confirm").click();
  await expect(card).toHaveCount(0);

  await page.getByTestId("automations-import-button").click();
  await page.getByTestId("automation-import-input").setInputFiles(file);
  const dialog = page.getByRole("dialog", { name: "Import automation" });
  await expect(dialog).toContainText("run: sleep 60");
  await dialog.getByTestId("automation-import-confirm").click();
  await page.getByRole("link", { name: "View automation" }).click();
  await expect(page.getByTestId("automation-prompt")).toContainText("run: sleep 60");
  // It was turned off before the export, and the import must not set it going.
  await expect(page.getByTestId("automation-state-badge")).toHaveText("Inactive");
  await page.getByRole("button", { name: "Automation actions" }).click();
  await page.getByRole("menuitem", { name: "Delete" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Delete" }).click();
  await expect(page).toHaveURL(/\/automations$/);
});

test("a factory's automations write a worklog, which grows before the user's eyes", async ({
  page,
  stack,
  pageErrors,
}) => {
  const cloud = await startCloudBeside(stack);
  // Speaks to the cloud backend with its own key, unlike the first test, which uses the stack's
  // session key.
  const post = async (path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${CLOUD_KEY}` };
    const request = { method: "POST", headers, body: JSON.stringify(body) };
    return (await fetch(`${cloud.address}/api/automation/v1${path}`, request)).json();
  };
  try {
    // Kept in the order of the names: ids[0] is "Changelog" and ids[1] is "Smoke tests".
    const ids: string[] = [];
    for (const name of ["Changelog", "Smoke tests", "Tag watch"]) {
      // Once a year, so that in practice the runs here are only those dispatched below.
      const trigger = { type: "cron", schedule: "0 0 1 1 *" };
      const { id } = await post("/preset/prompt", { name, prompt: FINISH, trigger });
      ids.push(id);
    }
    await settleIn(stack, page);
    await workOnCloud(page, cloud);
    await page.goto("/");
    await page.getByRole("link", { name: "Factories" }).click();
    await page.getByRole("button", { name: "New factory" }).click();
    // Typed at the keyboard without naming a field, so the dialog must already have put the focus
    // into the name field.
    await page.keyboard.type(" Releases ");
    await page.keyboard.press("Enter");
    await expect(page.getByText("No automations in this factory yet")).toBeVisible();

    await page.getByRole("button", { name: "Actions for Releases" }).click();
    await page.getByRole("menuitem", { name: "Add automations" }).click();
    await page.getByRole("checkbox", { name: "Select all" }).check();
    await page.getByRole("button", { name: "Add selected (3)" }).click();
    await expect(page.getByRole("article")).toHaveCount(3);

    await page.getByRole("link", { name: "Worklogs" }).click();
    // The empty list has to be on screen before the first run starts, so that the entry is seen to
    // arrive.
    await expect(page.getByText("No worklogs yet")).toBeVisible();
    await post(`/${ids[0]}/dispatch`);
    const entries = page.getByRole("list", { name: "Worklog entries" }).getByRole("listitem");
    await expect(entries).toContainText(["42 files, 1 unread."]);
    await post(`/${ids[1]}/dispatch`);
    // The newer entry stands first: "Smoke tests" was dispatched second and comes above
    // "Changelog". The page has not been reloaded in between.
    await expect(entries).toContainText(["Smoke tests", "Changelog"]);
  } finally {
    // The page is still open when the cloud closes, so the watch for page errors ends before its
    // requests can fail.
    pageErrors.stop();
    await cloud.close();
  }
});
