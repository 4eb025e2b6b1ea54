import { join } from "node:path";
import { expect, type Page } from "@playwright/test";
import type { Surroundings } from "./create-surroundings.ts";
import { openRepository } from "./open-repository.ts";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

/** A repository on this machine. Returns what commits the plugin's next version there. */
function publishPlugin(repository: string): (version: string) => void {
  const commit = openRepository(repository);
  return (version) =>
    commit({
      "plugin.json": JSON.stringify({ name: "greeter", version }),
      "skills/greet/SKILL.md": `---\nname: greet\ndescription: Greets in ${version}\n---\nSay hello.`,
      "skills/leave/SKILL.md": "---\nname: leave\ndescription: Takes leave\n---\nSay goodbye.",
    });
}

/** Says something in the conversation that has just begun, and returns what its agent was told. */
async function readSystemPrompt(page: Page, { address, sessionApiKey }: Surroundings) {
  await expect(page).toHaveURL(/\/conversations\/[\w-]{30,}/);
  await page.getByTestId("chat-input").fill("Hello");
  await page.getByTestId("chat-input").press("Enter");
  const id = page.url().split("/").at(-1);
  const headers = { "X-Session-API-Key": sessionApiKey };
  const events = `${address}/api/conversations/${id}/events/search`;
  let prompt = "";
  await expect(async () => {
    prompt = await (await fetch(events, { headers })).text();
    expect(prompt).toContain("SystemPromptEvent");
  }).toPass();
  return prompt;
}

test("a plugin from a repository serves conversations until it is switched off", async ({
  page,
  stack,
  pageErrors,
}) => {
  pageErrors.expect(/ 422 .*\/api\/plugins\/install/, / 409 .*\/api\/plugins\/install/);
  await settleIn(stack, page);
  const repository = join(stack.home, "greeter");
  const publish = publishPlugin(repository);
  publish("1.0.0");

  await page.goto("/plugins");
  const add = async (source: string) => {
    await page.getByTestId("plugins-add-plugin-button").press("Enter");
    await page.getByTestId("add-plugin-source-input").fill(source);
    await page.keyboard.press("Enter");
  };
  await add("https://anna:s3cret@127.0.0.1:9/none.git");
  await expect(page.getByText("https://127.0.0.1:9/none.git can't be used.")).toBeVisible();
  await page.keyboard.press("Escape");
  await add(`file://${repository}`);
  const card = page.getByTestId("plugin-card-greeter");
  await expect(card).toContainText("v1.0.0");
  await expect(page.getByRole("dialog")).toBeHidden();
  await add(`file://${repository}`);
  await expect(page.getByText("This plugin is already installed.")).toBeVisible();
  await page.keyboard.press("Escape");

  await card.getByRole("button", { name: "greeter" }).press("Enter");
  const details = page.getByRole("dialog", { name: "greeter" });
  await expect(details).toContainText("Greets in 1.0.0");
  await details.getByRole("treeitem", { name: "plugin.json" }).click();
  await expect(details.getByTestId("plugin-file-content")).toContainText('"version":"1.0.0"');

  publish("1.1.0");
  await details.getByRole("button", { name: "Update" }).press("Enter");
  await expect(details).toContainText("Greets in 1.1.0");
  await expect(details.getByTestId("plugin-file-content")).toContainText('"version":"1.1.0"');
  await details.getByRole("switch").press("Space");
  await expect(details).toContainText("Disabled");

  // Switched off, it serves only those who ask for it, and as it was installed.
  publish("2.0.0");
  await details.getByRole("button", { name: "Start Conversation" }).press("Enter");
  await page.getByRole("checkbox", { name: /I trust this plugin from/ }).press("Space");
  await page.getByRole("button", { name: "Start Conversation" }).click();
  expect(await readSystemPrompt(page, stack)).toContain("Greets in 1.1.0");

  await page.goto("/plugins");
  await card.click();
  await details.getByRole("button", { name: "Uninstall" }).press("Enter");
  await expect(details).toBeHidden();
  await expect(card).toBeHidden();

  // The catalogue still has this one afterwards.
  await page.getByTestId("plugin-install-release-notes").press("Enter");
  await expect(page.getByTestId("plugin-toggle-release-notes")).toBeChecked();
  await page.getByRole("button", { name: "release-notes", exact: true }).press("Enter");
  const uninstall = page.getByRole("button", { name: "Uninstall" });
  await expect(uninstall).toBeEnabled();
  await uninstall.press("Enter");
  await expect(page.getByRole("dialog")).toBeHidden();
  await expect(page.getByTestId("plugin-install-release-notes")).toBeVisible();
});
