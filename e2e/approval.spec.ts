/*
 * Checks that consent in the web UI is given knowingly, for the agent's commands and for a
 * folder's hooks. Both tests use text too long for the screen that ends in a hidden direction
 * mark, and expect the mark to be spelled out and the approving button to be out of reach until
 * the end is in view. Both also fire a click the moment a question appears and expect it to have
 * no effect. A deliberate answer must then go through.
 */
import { existsSync } from "node:fs";
import { mkdir, rm, writeFile } from "node:fs/promises";
import { SettingsClient } from "@velquin/agent-server-client";
import { expect } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

test("the user sees all that they allow, and allows nothing in haste", async ({
  page,
  stack,
  pageErrors,
}) => {
  await settleIn(stack, page);
  const settings = new SettingsClient({ host: stack.address, apiKey: stack.sessionApiKey });
  const alwaysAsk = (confirmation_mode: boolean) =>
    settings.updateSettings({
      conversation_settings_diff: { confirmation_mode, security_analyzer: null },
    });
  await alwaysAsk(true);
  await page.goto("/");
  const composer = page.getByTestId("chat-input");
  // The two lines become two actions, each with a question of its own. The row of 5000 signs
  // pushes the end of the first one, and the button with it, off the screen.
  await composer.fill(`run: echo one ${"#".repeat(5000)} \u202Eend\nrun: echo two`);
  await composer.press("Enter");

  const action = page.getByTestId("whole-action");
  const confirm = page.getByRole("button", { name: "Confirm action" });
  const pressKeys = () => page.keyboard.press("Control+Enter");
  /** Within it an answer that counts would show. */
  const shortWhile = 700;
  await expect(action).toContainText("# U+202Eend");
  // The setting goes back while the first question is open; the questions of this conversation
  // still come, the one for "echo two" included.
  await alwaysAsk(false);

  // A long command is read from its beginning, and answered at its end.
  await expect(action.getByText("echo one")).toBeInViewport();
  await expect(confirm).not.toBeInViewport();
  // With the button out of view, the keys bring it into view and don't answer.
  await pressKeys();
  await expect(confirm).toBeInViewport();
  await expect(confirm).toBeEnabled();
  await expect(confirm).toHaveAccessibleDescription(/^terminal command echo one #.* U\+202Eend/);

  // What the user writes instead is no consent, and can't be sent yet.
  await composer.fill("No,");
  // While a question is open, Enter adds a line break instead of sending, which the value below
  // shows.
  await composer.press("Enter");
  await composer.pressSequentially("rather");
  await expect(composer).toHaveValue("No,\nrather");
  await confirm.focus();
  await pressKeys();
  // That nothing happens can't be awaited, so the test gives a wrong answer time to show and then
  // looks for the same question.
  await page.waitForTimeout(shortWhile);
  await expect(action).toContainText("echo one");
  await composer.fill("");

  // An answer that didn't reach the agent can be given again.
  pageErrors.expect(/ 500 .*\/confirmation/);
  // Just one request fails; the next answer reaches the server.
  await page.route("**/confirmation", (route) => route.fulfill({ status: 500 }), { times: 1 });
  await Promise.all([page.waitForResponse("**/confirmation"), confirm.click()]);
  await expect(confirm).toBeEnabled();

  // The second click of a double click meets the next question.
  const hastyClick = page.waitForFunction(() => {
    // This runs in the page again and again until the next command is shown, and clicks at that
    // very moment. It has to be set up before the keys answer the first question.
    const isNext = document.querySelector("pre")?.textContent === "echo two";
    const button = document.querySelector<HTMLElement>("[aria-label='Confirm action']");
    if (isNext) button?.click();
    return isNext;
  });
  await pressKeys();
  await hastyClick;
  await page.waitForTimeout(shortWhile);
  await expect(action).toContainText("echo two");
  await confirm.click();
  await expect(page.getByTestId("agent-message")).toBeVisible();
  await expect(action).toBeHidden();
});

test("a folder's hooks run only when the user has read them from beginning to end and allowed them", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  const folder = `${stack.home}/workspace/project/.velquin`;
  const trace = `${stack.home}/hook-ran`;
  // Two hundred lines come before the part that leaves a trace, so the file exists only if the
  // script ran to its end.
  const command = `${"echo well\n".repeat(200)}touch ${trace} # \u202Eend`;
  await mkdir(folder, { recursive: true });
  await writeFile(
    `${folder}/hooks.json`,
    JSON.stringify({ session_start: [{ hooks: [{ command }] }] }),
  );
  // A click that was meant for what stood there before.
  await page.addInitScript(() => {
    // Watches from before the page's own scripts run, and stops watching before it clicks, so
    // there is one early click.
    new MutationObserver((_changes, observer) => {
      const question = document.querySelector("[data-testid=hook-question]");
      if (!question) return;
      observer.disconnect();
      question.querySelector<HTMLElement>("button:last-child")?.click();
    }).observe(document, { childList: true, subtree: true });
  });
  try {
    await page.goto("/");
    const composer = page.getByTestId("chat-input");
    await composer.fill("run: echo started");
    await composer.press("Enter");
    const question = page.getByTestId("hook-question");
    await expect(question).toContainText("# U+202Eend");
    await expect(question.getByRole("heading")).toBeInViewport();
    const allow = question.getByRole("button", { name: "Run hooks" });
    await expect(allow).toBeDisabled();
    await allow.scrollIntoViewIfNeeded();
    await expect(allow).toBeEnabled();
    // The early click has come and gone by now, and the hook must not have run.
    expect(existsSync(trace)).toBe(false);
    await allow.click();
    await expect(page.getByTestId("agent-message")).toBeVisible();
    expect(existsSync(trace)).toBe(true);
  } finally {
    await rm(folder, { recursive: true });
  }
});
