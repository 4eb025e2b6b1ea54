/*
 * Connects automations to a bare git repository on disk, first at a path that does not exist, then
 * at the right one, and reads the result back with git. An encryption key is added last, which
 * needs a confirmation. The setup and the final reset go through the API, because the backend is
 * shared with other journeys.
 */
import { execFileSync } from "node:child_process";
import { join } from "node:path";
import { expect } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

test("automations are kept in a git repository, once it can be reached", async ({
  page,
  stack,
}) => {
  const address = join(stack.home, "automations.git");
  execFileSync("git", ["init", "--quiet", "--bare", "--initial-branch=main", address]);
  const ask = (method: string, path: string, body: object) =>
    fetch(`${stack.address}/api/automation/v1/${path}`, {
      method,
      headers: { "X-Session-API-Key": stack.sessionApiKey },
      body: JSON.stringify(body),
    });
  // Due at midnight on the first of January, so the schedule hardly ever starts a run during the
  // test.
  const trigger = { type: "cron", schedule: "0 0 1 1 *" };
  await ask("POST", "preset/prompt", { name: "Yearly review", prompt: "run: ls", trigger });

  await settleIn(stack, page);
  await page.goto("/automations");
  await page.getByRole("button", { name: "Git Sync" }).click();
  const form = page.getByRole("form", { name: "Configuration" });
  await form.getByLabel("Sync every (seconds)").fill("0");
  // Nothing exists at this path, so git's own message has to reach the form.
  await form.getByLabel("Repository URL").fill(`${address}-missing`);
  await form.getByLabel("Repository URL").press("Enter");
  await expect(form.getByRole("alert")).toContainText("does not appear to be a git repository");

  await form.getByLabel("Repository URL").fill(address);
  await form.getByRole("button", { name: "Save and sync now" }).click();
  await expect(page.getByTestId("git-sync-activity")).toContainText("Sync complete");
  // Disabled means that the form holds nothing unsaved.
  await expect(form.getByRole("button", { name: "Save Changes" })).toBeDisabled();
  // git grep exits with an error when nothing matches, which makes this call throw. A hit on a
  // branch reads "main:automations/name.yaml:name: Yearly review".
  const files = execFileSync("git", ["-C", address, "grep", "Yearly review", "main"]).toString();
  expect(files).toMatch(/^main:automations\/[\w-]+\.yaml:name: Yearly review$/m);

  await form.getByRole("textbox", { name: "Encryption key" }).fill("for all of us");
  await form.getByRole("textbox", { name: "Encryption key" }).press("Enter");
  const question = page.getByRole("dialog");
  await expect(question).toContainText("Other backends on this repository stop syncing");
  await question.getByRole("button", { name: "Confirm" }).click();
  await expect(page.getByText("Encrypted", { exact: true })).toBeVisible();
  // Other journeys have this backend, too.
  await ask("PUT", "git-sync/config", { repo_url: null });
});
