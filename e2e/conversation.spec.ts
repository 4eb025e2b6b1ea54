/*
 * Follows conversations with the agent from the first task typed on the home page to answers,
 * approvals, questions and a lost server. Most tests settle in, begin a conversation through
 * startConversation and then watch the chat. The words sent, such as "run:", "say slowly:" and
 * "ask:", steer what the agent does, so the expected texts depend on them. One test puts a
 * scripted language model endpoint in the agent's place, and another cuts the page off from the
 * server. Changed confirmation settings and the active profile are put back in finally blocks,
 * since they are kept on the server and not in the page.
 */
import { AxeBuilder } from "@axe-core/playwright";
import { expect, type Page, type WebSocketRoute } from "@playwright/test";
import { ConversationClient, ProfilesClient, SettingsClient } from "@velquin/agent-server-client";
import {
  openTestEndpoint,
  streamed,
  toolCall,
} from "../platform/agent-server/src/models/open-test-endpoint.ts";
import type { Surroundings } from "./create-surroundings.ts";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

const optionsOf = ({ address, sessionApiKey }: Surroundings) => ({
  host: address,
  apiKey: sessionApiKey,
});

/** Types the task on the home page, without a mouse, and waits for the conversation. */
async function startConversation(page: Page, task: string): Promise<void> {
  await page.goto("/");
  // The keys go to whatever has the focus, so typing has to wait until the page has given it to
  // the input.
  await expect(page.getByTestId("chat-input")).toBeFocused();
  await page.keyboard.type(task);
  await page.keyboard.press("Enter");
  // At least 32 hex digits or hyphens, which fits a UUID written with or without its hyphens.
  await expect(page).toHaveURL(/\/conversations\/[0-9a-f-]{32,}$/);
  await expect(page.getByTestId("user-message").first()).toContainText(task);
}

/**
 * Filling replaces what the input holds and focuses it, so Enter arrives there. It doesn't wait
 * for an answer; that is left to the caller.
 */
async function send(page: Page, text: string): Promise<void> {
  await page.getByTestId("chat-input").fill(text);
  await page.keyboard.press("Enter");
}

test("a newcomer types a task and watches the agent work on it", async ({ page, stack }) => {
  await settleIn(stack, page);
  // The result, 42, doesn't occur in the command itself, so finding it below proves that the
  // output is shown.
  await startConversation(page, "run: echo $((40 + 2))");
  // Read out for those who can't see it, and gone some seconds later.
  await expect(page.getByTestId("answer-announcement")).toHaveText(/I have followed/);
  const chat = page.getByTestId("chat-scroll");
  const steps = chat.getByTestId("event-group");
  await expect(steps).toHaveText(/Ran echo/);
  await expect(chat.getByTestId("agent-message")).toHaveText(/I have followed/);

  await steps.getByRole("button").first().click();
  await steps.getByRole("region").getByText("Ran echo").click();
  await expect(steps.getByRole("region")).toContainText("42");

  await send(page, "say slowly: one two three four five six seven eight nine ten eleven twelve");
  await expect(chat.getByTestId("agent-message").last()).toContainText("one two");
  // The page is reloaded once the first words are there. What came before and what comes after
  // must join into one answer, with two messages on either side, none lost or doubled.
  await page.reload();
  await expect(chat.getByTestId("agent-message").last()).toContainText("twelve");
  await expect(chat.getByTestId("user-message")).toHaveCount(2);
  await expect(chat.getByTestId("agent-message")).toHaveCount(2);

  const { violations } = await new AxeBuilder({ page })
    .withTags(["wcag2a", "wcag2aa"])
    // Fades away once the agent is done.
    .exclude("[data-testid=agent-status]")
    .analyze();
  expect(violations).toEqual([]);
});

test("the user stops the agent, lets it go on, and decides what it may do", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  await startConversation(page, "run: sleep 30");
  const status = page.getByTestId("agent-status");
  // Otherwise it would begin with the command once it is told to go on.
  await expect(page.getByTestId("event-group")).toContainText("Running sleep 30");
  await status.getByRole("button", { name: "Stop" }).press("Enter");
  await expect(page.getByTestId("chat-input")).toBeFocused();
  await status.getByRole("button", { name: "Resume the agent task" }).click();
  await expect(page.getByTestId("agent-message").last()).toBeVisible();

  const settings = new SettingsClient(optionsOf(stack));
  // Set before the next conversation begins, because a conversation keeps the mode it was started
  // with, as the end of this test shows.
  await settings.updateSettings({
    conversation_settings_diff: { confirmation_mode: true, security_analyzer: "pattern" },
  });
  try {
    await startConversation(page, "run: echo allowed");
    await page.getByRole("button", { name: "Confirm action" }).click();
    await expect(page.getByTestId("event-group")).toHaveText(/Ran echo allowed/);

    // Whoever is asked must see what for.
    await send(page, "run: echo first\nrun: echo second");
    await expect(page.getByTestId("event-group").last()).toHaveText(/echo first/);
    await page.getByRole("button", { name: "Confirm action" }).click();
    // Each command is asked about on its own. Waiting for the second one keeps the next click from
    // landing on the question about the first.
    await expect(page.getByTestId("event-group").last()).toHaveText(/echo second/);
    await page.getByRole("button", { name: "Confirm action" }).click();
    await expect(page.getByTestId("event-group").last()).toHaveText(/Ran 2 commands/);

    await send(page, "run: echo refused");
    // The shortcut answers an open question, so the question has to be there before the keys are
    // pressed.
    await expect(page.getByRole("button", { name: "Reject action" })).toBeEnabled();
    await page.keyboard.press("Control+Shift+Backspace");
    await expect(page.getByTestId("event-group").last()).toHaveText(/Rejected/);
  } finally {
    // Other conversations on this server would begin with these settings too, so they are set back
    // even when a step above fails.
    await settings.updateSettings({
      conversation_settings_diff: { confirmation_mode: false, security_analyzer: "llm" },
    });
  }

  // It asks until it has been stopped, and the lock tells so.
  await page.reload();
  const lock = page.getByLabel("Confirmation mode enabled");
  await expect(lock).toBeVisible();
  // The id is the last part of the address, in the form startConversation has waited for.
  const id = page.url().split("/").at(-1) ?? "";
  await new ConversationClient(optionsOf(stack)).interruptConversation(id);
  await send(page, "run: echo unasked");
  await expect(page.getByTestId("event-group").last()).toHaveText(/Ran echo unasked/);
  await expect(lock).toBeHidden();
});

test("the user answers a question of the agent", async ({ page, stack }) => {
  await settleIn(stack, page);
  // Switched on before the conversation starts, so that the agent has it from its first step.
  await new SettingsClient(optionsOf(stack)).updateExperimentalFeature("ask_user", true);
  await startConversation(page, "ask: Which colour? | Red | Blue");
  const card = page.getByTestId("ask-user-card");
  // The conversation just begun is expected at the top of the list.
  const row = page.getByTestId("conversation-card").first();
  await expect(row).toContainText("Asked you a question");
  await card.getByRole("button", { name: "Blue" }).click();
  await expect(card).toContainText("Answered");
  await expect(page.getByTestId("chat-input")).toBeFocused();
  await expect(row).not.toContainText("Asked you a question");
});

test("a real language model's thoughts, edits and words appear as they come", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  const file = { command: "create", path: "hello.py", file_text: 'print("Hello")\n' };
  // One scripted reply for each argument. The first thinks, speaks and calls a tool; the second
  // ends the turn in two pieces, which have to be joined before "there" can be shown in bold.
  const endpoint = await openTestEndpoint(
    streamed([
      { reasoning_content: "A file will do." },
      { content: "I write the file first." },
      toolCall("file_editor", file),
    ]),
    streamed([{ content: "The file " }, { content: "is **there**." }]),
    streamed([{ content: "Hello file" }]),
  );
  const profiles = new ProfilesClient(optionsOf(stack));
  const { model, apiKey, baseUrl } = endpoint.access;
  await profiles.saveProfile("real", {
    llm: { model, api_key: apiKey, base_url: baseUrl },
    include_secrets: true,
  });
  await profiles.activateProfile("real");
  try {
    await startConversation(page, "Write a program that greets me.");
    const chat = page.getByTestId("chat-scroll");
    await expect(chat).toContainText("I write the file first.");
    await expect(chat.getByTestId("event-group").last()).toHaveText(/hello\.py/);
    await expect(chat.getByTestId("agent-message").last().locator("strong")).toHaveText("there");
  } finally {
    // The usual profile is made active first, so that the one being deleted is no longer in use.
    // The endpoint closes last.
    await profiles.activateProfile("rehearsal");
    await profiles.deleteProfile("real");
    await endpoint.close();
  }
});

test("a server that has ended takes its agents along, until it is back", async ({
  page,
  stack,
  pageErrors,
}) => {
  // The refused requests show up as errors in the page, which are part of this test.
  pageErrors.expect(/ 502 .*\/api\/conversations/);
  await settleIn(stack, page);
  // One flag cuts off both ways to the server, sockets and requests. The server itself runs on,
  // and so does its command.
  let hasEnded = false;
  const connections: WebSocketRoute[] = [];
  // Only sockets opened after this call are routed, so it has to come before the page is opened.
  // The open ones are collected to be closed later.
  await page.routeWebSocket(/\/sockets\//, (connection) => {
    if (hasEnded) return connection.close();
    connection.connectToServer();
    connections.push(connection);
  });
  await page.route("**/api/conversations**", (route) =>
    hasEnded ? route.fulfill({ status: 502 }) : route.continue(),
  );
  await page.goto("/");
  await page.getByTestId("chat-input").fill("run: sleep 8");
  await page.keyboard.press("Enter");
  const status = (text: string) => page.getByRole("status").filter({ hasText: text });
  await expect(status("Running").first()).toBeVisible();

  // Raised before the sockets are closed, or a quick reconnection would still get through.
  hasEnded = true;
  await Promise.all(connections.map((connection) => connection.close()));
  await expect(page.getByTestId("server-ended-banner")).toBeVisible();
  await expect(status("Stopped").or(status("Disconnected"))).toBeVisible();
  await expect(status("Running")).toHaveCount(0);

  // Nothing is reloaded here: the page has to find the way back by itself and fetch the answer it
  // has missed.
  hasEnded = false;
  await expect(page.getByTestId("server-ended-banner")).toBeHidden();
  await expect(page.getByTestId("agent-message")).toBeVisible();
});
