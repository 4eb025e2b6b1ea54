/*
 * Branches a conversation at its second message and checks that the new one holds only what came
 * before, with the message's text back in the input box. It does so twice: once while the user
 * waits, and once when the user leaves before the server has answered.
 */
import { ConversationClient } from "@velquin/agent-server-client";
import { expect } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

test("a user writes an older message anew in a conversation that begins like the first", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  await page.goto("/");
  await page.getByTestId("chat-input").fill("The first message");
  await page.keyboard.press("Enter");
  await expect(page.getByTestId("agent-message")).toHaveCount(1);
  const source = page.url();
  // The conversation's id is the last part of the page's path.
  const id = new URL(source).pathname.split("/").at(-1) ?? "";
  const client = new ConversationClient({ host: stack.address, apiKey: stack.sessionApiKey });
  const content = [{ type: "text" as const, text: "The second message" }];
  // Sent past the page, with run set so that the agent answers it too.
  await client.sendEvent(id, { role: "user", content }, { run: true });
  await expect(page.getByTestId("agent-message")).toHaveCount(2);

  const branch = async () => {
    const message = page.getByTestId("user-message").filter({ hasText: "The second message" });
    await message.hover();
    await message.getByRole("button", { name: "Branch from here" }).click();
  };
  await branch();
  await expect(page.getByTestId("chat-input")).toHaveValue("The second message");
  await expect(page.getByTestId("agent-message")).toHaveCount(1);
  expect(page.url()).not.toContain(id);

  // Who has moved on meanwhile stays where they are.
  await page.goto(source);
  // Holds the fork request back until the user has reached the new chat, so its answer surely
  // comes too late to find them on the old page.
  await page.route("**/fork", async (route) => {
    await page.getByRole("link", { name: "New Chat" }).click();
    await expect(page).toHaveURL(/\/conversations\/?(\?.*)?$/);
    await route.continue();
  });
  // The notice that offers it goes after some seconds, and on a busy machine that is soon.
  const openedBranch = page.waitForFunction(() => {
    // Finds and clicks within one step in the page, so the notice cannot vanish in between.
    const buttons = [...document.querySelectorAll("button")];
    const open = buttons.find(({ textContent }) => textContent === "Open");
    open?.click();
    return open !== undefined;
  });
  await branch();
  await openedBranch;
  await expect(page.getByTestId("chat-input")).toHaveValue("The second message");
});
