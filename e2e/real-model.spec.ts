import { execFileSync } from "node:child_process";
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { ConversationClient } from "@velquin/agent-server-client";
import { expect } from "@playwright/test";
import {
  openTestEndpoint,
  streamed,
  type TestReply,
  toolCall,
} from "../platform/agent-server/src/models/open-test-endpoint.ts";
import { addFolder } from "./add-folder.ts";
import { settleInWithoutModel } from "./save-preferences.ts";
import { test } from "./stack.ts";

/** A real model takes the place of the played one when it is named here. */
const {
  VELQUIN_TEST_MODEL: realModel,
  VELQUIN_TEST_KEY: realKey = "",
  VELQUIN_TEST_BASE_URL: realBaseUrl = "",
} = process.env;

const WORK_MS = 600_000;

/** A repository with a fault that its own test shows. */
function createProject(home: string) {
  const project = join(home, "numbers");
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

/** What a model does in such a project, step by step. */
const WORK = [
  "node --test",
  "sed -i 's/sort()/sort((a, b) => a - b)/' median.js",
  "node --test && git commit --all --message='Sort by value'",
];

/** Plays the model. It is also asked whether it answers at all, and for a title. */
async function openPlayedModel() {
  const answer: TestReply = (response) => {
    const messages = endpoint.requests.at(-1)?.messages ?? [];
    const command = WORK[messages.filter(({ role }) => role === "tool").length];
    const isAtWork = messages[0]?.role === "system";
    streamed([isAtWork && command ? toolCall("terminal", { command }) : { content: "Done." }])(
      response,
    );
  };
  const endpoint = await openTestEndpoint(...Array<TestReply>(20).fill(answer));
  return endpoint;
}

test("a new user pastes a key, and the agent mends a fault", async ({ page, stack }) => {
  test.setTimeout(2 * WORK_MS);
  const played = realModel ? null : await openPlayedModel();
  const model = realModel ?? played?.access.model ?? "";
  const key = realModel ? realKey : "sk-secret";
  const baseUrl = played?.access.baseUrl ?? realBaseUrl;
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
  await addFolder(page, "numbers");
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
  await played?.close();
});
