import { execFileSync } from "node:child_process";
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { ConversationClient } from "@velquin/agent-server-client";
import { expect } from "@playwright/test";
import { settleInWithoutModel } from "./save-preferences.ts";
import { test } from "./stack.ts";

const {
  VELQUIN_TEST_MODEL: model = "",
  VELQUIN_TEST_KEY: key = "",
  VELQUIN_TEST_BASE_URL: baseUrl = "",
} = process.env;

const WORK_MS = 600_000;

/** A repository with a fault that its own test shows. */
function createProject(home: string) {
  const project = join(home, "project");
  const run = (program: string, ...args: string[]) =>
    execFileSync(program, args, { cwd: project, encoding: "utf8", stdio: "pipe" }).trim();
  mkdirSync(project);
  writeFileSync(join(project, "package.json"), '{ "type": "module" }\n');
  writeFileSync(
    join(project, "median.js"),
    "export const median = (numbers) => numbers.sort()[Math.floor(numbers.length / 2)];\n",
  );
  writeFileSync(
    join(project, "median.test.js"),
    `import { equal } from "node:assert/strict";
import { test } from "node:test";
import { median } from "./median.js";

test("takes the one in the middle", () => equal(median([10, 9, 2]), 9));
`,
  );
  run("git", "init", "--quiet");
  run("git", "config", "user.name", "User");
  run("git", "config", "user.email", "user@velquin.example");
  run("git", "add", ".");
  run("git", "commit", "--quiet", "--message=Begin");
  return run;
}

test.skip(!model, "Name a model in VELQUIN_TEST_MODEL, and its key in VELQUIN_TEST_KEY.");

test("a new user pastes a key, and the agent mends a fault", async ({ page, stack }) => {
  test.setTimeout(2 * WORK_MS);
  const run = createProject(stack.home);
  expect(() => run("node", "--test")).toThrow();
  await settleInWithoutModel(stack, page);

  await page.goto("/agents");
  await page.getByRole("tab", { name: "Advanced" }).click();
  await page.getByLabel("Custom Model").fill(model);
  await page.getByLabel("Base URL").fill(baseUrl);
  await page.getByLabel("API Key").fill(key);
  await page.getByRole("button", { name: "Save", exact: true }).click();
  await expect(page.getByLabel("API Key")).toBeHidden();

  await page.goto("/");
  await page.getByRole("button", { name: "Open Workspace" }).click();
  await page.getByTestId("workspace-dropdown").click();
  await page.getByTestId("add-workspace").click();
  const browser = page.getByTestId("folder-browser");
  await browser.getByRole("button", { name: "project" }).click();
  await browser.getByRole("button", { name: "Add this directory" }).click();
  await page.getByRole("button", { name: "Confirm" }).click();
  await page
    .getByTestId("chat-input")
    .fill("The test fails. Find the cause, mend it and commit the change.");
  await page.keyboard.press("Enter");

  const client = new ConversationClient({ host: stack.address, apiKey: stack.sessionApiKey });
  const getStatus = async () =>
    (await client.searchConversations({ limit: 1 })).items[0]?.execution_status ?? "idle";
  await expect.poll(getStatus, { timeout: WORK_MS }).not.toMatch(/idle|running/);
  expect(await getStatus()).toBe("finished");
  await expect(page.getByTestId("agent-message").last()).toBeVisible();
  run("node", "--test");
  expect(run("git", "status", "--short")).toBe("");
  expect(run("git", "diff", "--name-only", "HEAD~1").split("\n")).toContain("median.js");
});
