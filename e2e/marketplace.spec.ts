/*
 * Installs a skill and a plugin from a repository on this machine and then asks a new agent for
 * them. openRepository provides the source and later adds a commit, to show that refreshing finds
 * it. The marketplace is removed before readSkill opens its conversations, so what the agent knows
 * must come from the installation and not from the listing. Nearly all of it goes by keyboard, and
 * some key presses rely on where the step before has left the focus.
 */
import { join } from "node:path";
import { expect, type Page } from "@playwright/test";
import { openRepository } from "./open-repository.ts";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

/**
 * The name and the description stand in front matter between the dashes, and the text after it is
 * what the agent gets to read.
 */
const skill = (name: string, text: string) =>
  `---\nname: ${name}\ndescription: About ${name}\n---\n\n${text}\n`;

/** Has the agent of a new conversation read the skill. */
async function readSkill(page: Page, name: string) {
  await page.goto("/");
  // The message names a tool and its arguments, so the test decides which skill is invoked.
  await page.getByTestId("chat-input").fill(`call: invoke_skill {"name": "${name}"}`);
  await page.getByTestId("chat-input").press("Enter");
  const chat = page.getByTestId("chat-scroll");
  // The steps are opened only after the answer, when no new one can move them.
  await expect(chat.getByTestId("agent-message")).toBeVisible();
  const steps = chat.getByTestId("event-group");
  await steps.getByRole("button").first().click();
  await steps.getByText(`Invoked skill ${name}`).last().click();
  await steps.getByRole("button", { name, exact: true }).click();
  // Returns a locator and not a text, so the caller's expectation can retry while the skill
  // unfolds.
  return steps;
}

test("what a user installs from his company's repository, the next agent knows", async ({
  page,
  stack,
}) => {
  const folder = join(stack.home, "acme-tools");
  const commit = openRepository(folder);
  // One skill stands alone, and two come within a plugin. They are installed in different ways
  // below.
  commit({
    "skills/signs/SKILL.md": skill("signs", "Signs are blue."),
    "plugins/lending/plugin.json": JSON.stringify({ name: "lending", version: "1.0.0" }),
    "plugins/lending/skills/lend/SKILL.md": skill("lend", "Lend for two weeks."),
    "plugins/lending/skills/remind/SKILL.md": skill("remind", "Remind after three."),
  });
  await settleIn(stack, page);

  // Without a mouse.
  await page.goto("/marketplace");
  await page.getByTestId("marketplace-add-button").press("Enter");
  await page.getByTestId("add-marketplace-source-input").fill(`file://${folder}`);
  await page.getByTestId("add-marketplace-ref-input").fill("main");
  await page.keyboard.press("Enter");
  await expect(page.getByTestId("marketplace-picker")).toHaveValue("acme-tools · Personal");

  const install = async (name: string) => {
    await page.getByRole("button", { name: `Install: ${name}` }).press("Enter");
    await page.getByTestId("marketplace-entry-panel-action").press("Enter");
    // Focus has to return to the entry, whose button now offers to manage it. The Enter after the
    // first install depends on this.
    await expect(page.getByRole("button", { name: `Manage: ${name}` })).toBeFocused();
  };
  await install("signs");
  await page.keyboard.press("Enter");
  await page.getByTestId("marketplace-entry-panel-action").press("Enter");
  await expect(page.getByTestId("agent-skill-signs")).toBeVisible();
  await page.goBack();
  await page.getByTestId("marketplace-picker").fill("acme");
  await page.keyboard.press("Enter");
  const plugin = page.getByTestId("catalog-entry-plugin-lending");
  // The single skill could be installed without this mark, but the plugin can't.
  await expect(plugin).toContainText("Mark this marketplace as trusted to install it.");
  await page.getByRole("switch", { name: "Trusted source" }).press("Space");
  // The switch alone changes nothing yet: a button of the same name confirms it.
  await page.getByRole("button", { name: "Trusted source" }).press("Enter");
  await expect(plugin).not.toContainText("Mark this marketplace");
  await install("lending");

  // The page learns of this commit only through the refresh that follows.
  commit({ "skills/opening/SKILL.md": skill("opening", "Open at nine.") });
  await page.getByTestId("marketplace-refresh").press("Enter");
  await expect(page.getByTestId("catalog-entry-skill-opening")).toBeVisible();
  await page.getByTestId("marketplace-remove").press("Enter");
  await page.getByTestId("confirm-button").press("Enter");
  await expect(page.getByTestId("marketplace-picker")).toHaveValue("All marketplaces");

  await expect(await readSkill(page, "signs")).toContainText("Signs are blue.");
  // This skill was never chosen by itself. It came with the lending plugin.
  await expect(await readSkill(page, "remind")).toContainText("Remind after three.");
});
