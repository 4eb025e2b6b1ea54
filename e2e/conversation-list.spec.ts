/*
 * Fills a stack with fifty numbered conversations through the server's API, then tidies them in
 * the browser as a user would, by pinning, renaming, tagging, archiving, deleting, grouping and
 * filtering. The steps build on one another, so their numbers can't be changed freely: Task 48
 * goes on as Release, and Task 42 is missing from the final count. A reload and a second page show
 * what has been kept, and deleting everything has to reach both pages.
 */
import { expect, type Page } from "@playwright/test";
import {
  AgentProfilesClient,
  ConversationClient,
  type ExecutionStatus,
} from "@velquin/agent-server-client";
import type { Surroundings } from "./create-surroundings.ts";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

const COUNT = 50;
const STATES: `${ExecutionStatus}`[] = [
  "idle",
  "running",
  "paused",
  "waiting_for_confirmation",
  "finished",
  "error",
  "stuck",
];

/** In every state. The last one is the newest. */
async function createConversations({ address, sessionApiKey, home }: Surroundings) {
  const server = { host: address, apiKey: sessionApiKey };
  const { active_agent_profile_id } = await new AgentProfilesClient(server).listAgentProfiles();
  const conversations = new ConversationClient(server);
  const earlier = await conversations.searchConversations({ limit: 1000 });
  // Conversations left from before would add rows and spoil both the count of 49 and the empty
  // list at the end.
  for (const { id } of earlier.items) await conversations.deleteConversation(id);
  const states: Record<string, { execution_status: string }> = {};
  // Each creation is awaited before the next one, so the numbers follow the age: Task 1 is the
  // oldest.
  for (let number = 1; number <= COUNT; number++) {
    const { id } = await conversations.createConversation({
      agent_profile_id: active_agent_profile_id ?? "",
      workspace: { kind: "LocalWorkspace", working_dir: `${home}/task` },
      client_tools: [],
      confirmation_policy: { kind: "NeverConfirm" },
      max_iterations: 10,
      stuck_detection: true,
      autotitle: false,
      worktree: false,
      tags: number % 2 ? { team: "odd" } : {},
    });
    await conversations.updateConversation(id, { title: `Task ${number}` });
    // The states are dealt out in turn: Task 45 gets index 45 % 7 = 3, waiting for confirmation,
    // and Task 50 gets index 1, running. The remainder stays within 0 to 6, so the fallback is
    // there for the type alone.
    states[id] = { execution_status: STATES[number % STATES.length] ?? "idle" };
  }
  // The ids are known only after creation, so the states are collected first and sent in one
  // request.
  await fetch(`${address}/api/stand-in/state`, {
    method: "PUT",
    headers: { "X-Session-API-Key": sessionApiKey },
    body: JSON.stringify({ conversations: states }),
  });
}

/** What the user does in the list, and sees there. */
function openList(page: Page) {
  const panel = page.getByTestId("conversation-panel");
  // The match is exact because Task 5 would otherwise find Task 50 as well.
  const row = (title: string) =>
    panel.getByTestId("conversation-card").filter({ has: page.getByText(title, { exact: true }) });
  return {
    panel,
    row,
    pinned: panel.getByRole("region", { name: "Pinned" }),
    choose: async (title: string, entry: string) => {
      await row(title).hover();
      await row(title).getByRole("button", { name: "More options" }).click();
      // Looked up on the page and not in the row, so it doesn't matter where the menu is attached.
      await page.getByRole("menuitem", { name: entry }).click();
    },
    chooseView: async (entry: string) => {
      await panel.getByRole("button", { name: "View" }).click();
      await page.getByRole("menu", { name: "View" }).getByText(entry, { exact: true }).click();
    },
  };
}

test("fifty conversations are put in order, and stay so on every page", async ({ page, stack }) => {
  await settleIn(stack, page);
  await createConversations(stack);
  await page.goto("/settings");
  const { panel, row, pinned, choose, chooseView } = openList(page);
  await expect(row("Task 50")).toBeVisible();
  await expect(panel.getByText("Waiting for your approval").first()).toBeVisible();
  const more = panel.getByRole("button", { name: "Load more" });
  await more.click();
  await more.click();
  // The oldest one ends the list. The first batch and two more hold all fifty, after which the
  // button has to go.
  await expect(row("Task 1")).toBeVisible();
  await expect(more).toHaveCount(0);

  await row("Task 5").hover();
  await row("Task 5").getByRole("button", { name: "Pin conversation" }).click();
  await pinned.scrollIntoViewIfNeeded();
  await expect(pinned.getByText("Task 5")).toBeVisible();

  await choose("Task 48", "Rename");
  // Typed over the old title without clearing it first. If that title were kept, the row would not
  // match Release exactly.
  await page.keyboard.type("Release");
  await page.keyboard.press("Enter");
  await expect(row("Release")).toBeVisible();

  await choose("Task 46", "Edit tags");
  const tags = page.getByTestId("edit-conversation-tags-modal");
  await tags.getByLabel("Name").fill("urgent");
  await tags.getByRole("button", { name: "Save" }).click();
  await expect(row("Task 46").getByText("urgent")).toBeVisible();

  await choose("Task 44", "Archive Conversation");
  await page.getByTestId("archive-conversation-modal-confirm").click();
  await expect(row("Task 44")).toHaveCount(0);
  await choose("Task 42", "Delete Conversation");
  await page.getByTestId("delete-conversation-modal-confirm").click();
  await expect(row("Task 42")).toHaveCount(0);

  await chooseView("By tag");
  const folder = panel.getByRole("region", { name: "urgent" });
  await expect(folder.getByText("Task 46")).toBeVisible();
  await chooseView("Filter by tags");
  // Tasks 46 and 48 have even numbers and so began without tags. Only Task 46 was given this one,
  // so the filter keeps it and hides Release.
  await page.getByRole("menuitemcheckbox", { name: "urgent" }).click();
  await page.keyboard.press("Escape");
  await expect(row("Release")).toHaveCount(0);
  await page.reload();
  await expect(folder.getByText("Task 46")).toBeVisible();
  await expect(row("Release")).toHaveCount(0);
  await expect(pinned.getByText("Task 5")).toBeVisible();
  await panel.getByRole("button", { name: "Clear all" }).click();
  await chooseView("Recent");

  // A page of the same context shares its storage with the first one, but has to load the list for
  // itself.
  const otherPage = await page.context().newPage();
  await otherPage.goto("/settings");
  const other = openList(otherPage);
  await expect(other.row("Release")).toBeVisible();
  await expect(other.pinned.getByText("Task 5")).toBeVisible();
  await expect(other.row("Task 44")).toHaveCount(0);

  await chooseView("Delete all");
  const question = page.getByTestId("delete-conversation-modal");
  // Fifty less the deleted Task 42. The archived Task 44 still counts, though the list no longer
  // shows it.
  await expect(question).toContainText("49 conversations");
  await page.getByTestId("delete-conversation-modal-confirm").click();
  await expect(question).toHaveCount(0);
  await expect(panel.getByText("No conversations found")).toBeVisible();
  // As when the user comes back to that tab.
  await otherPage.evaluate(() => window.dispatchEvent(new Event("visibilitychange")));
  await expect(other.panel.getByText("No conversations found")).toBeVisible();
});
