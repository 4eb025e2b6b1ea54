/*
 * Drives the web UI through adding something to a conversation that is already under way: first a
 * secret, then the tools of a service. Both tests send a command and wait for its reply, so that
 * the conversation exists before the "More actions" menu is used. A dialog then reports what was
 * added, and a second command shows that the agent can use it. The message counts mark the turns:
 * one reply before the addition, two after it.
 */
import { expect } from "@playwright/test";
import { startRehearsalServer } from "../platform/agent-server/src/mcp/start-rehearsal-server.ts";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

test("a secret that the user adds while the conversation goes on is there for the next command", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  await page.goto("/");
  await page.getByTestId("chat-input").fill("run: echo ${RELEASE_KEY:-no key}");
  await page.keyboard.press("Enter");
  const chat = page.getByTestId("chat-scroll");
  await expect(chat.getByTestId("agent-message")).toHaveCount(1);

  // Without a mouse.
  const plus = page.getByRole("button", { name: "More actions" });
  await plus.focus();
  await page.keyboard.press("Enter");
  const entry = page.getByRole("menuitem", { name: "Add secret" });
  await expect(entry).toBeVisible();
  // "Add MCP" is in this menu too and begins alike, so the typed text has to reach the "s" to tell
  // the two entries apart.
  await page.keyboard.type("Add s");
  await expect(entry).toBeFocused();
  await page.keyboard.press("Enter");

  const dialog = page.getByRole("dialog", { name: "Add secret" });
  await dialog.getByRole("button", { name: "Add a new secret" }).press("Enter");
  await dialog.getByLabel("Name").fill("RELEASE_KEY");
  await dialog.getByLabel("Value").fill("12345");
  await page.keyboard.press("Enter");
  await expect(dialog.getByRole("status")).toHaveText("Added RELEASE_KEY to this conversation.");
  await page.keyboard.press("Escape");
  await expect(plus).toBeFocused();

  // The server hides the value itself wherever it turns up.
  await page.getByTestId("chat-input").fill("run: echo characters: ${#RELEASE_KEY}");
  await page.keyboard.press("Enter");
  await expect(chat.getByTestId("agent-message")).toHaveCount(2);
  await chat.getByTestId("event-group").last().getByRole("button").first().click();
  // In the shell, ${#NAME} is the length of a value. "12345" has five characters, so this proves
  // that the secret arrived without printing it.
  await expect(chat).toContainText("characters: 5");
});

test("a service joins the conversation that runs, first with a key and then with a sign-in", async ({
  page,
  context,
  stack,
}) => {
  await settleIn(stack, page);
  const library = await startRehearsalServer(["--sign-in"], {
    env: { REHEARSAL_API_KEY: "open sesame" },
  });
  try {
    await page.goto("/");
    await page.getByTestId("chat-input").fill("run: ls");
    await page.keyboard.press("Enter");
    const messages = page.getByTestId("chat-scroll").getByTestId("agent-message");
    await expect(messages).toHaveCount(1);

    await page.getByRole("button", { name: "More actions" }).click();
    await page.getByRole("menuitem", { name: "Add MCP" }).click();
    const additions = page.getByRole("dialog", { name: "Add MCP" });
    await additions.getByLabel("Search MCP servers").fill("merge requests");
    const service = page.getByRole("dialog", { name: "GitLab" });
    // Both rounds use the same server address and differ in the tab, and so in the way of signing
    // in.
    async function connectBy(way: string) {
      await service.getByRole("tab", { name: way }).click();
      await service.getByLabel("URL").fill(library.url);
    }

    await additions.getByRole("checkbox", { name: "Install server: GitLab" }).check();
    await additions.getByRole("button", { name: "Add MCP (1)" }).click();
    await connectBy("API key or token");
    // The wrong key comes first: the dialog must stay open with the library's own message, so that
    // the key can be corrected in the same field.
    await service.getByLabel("Access token").fill("sesame");
    await page.keyboard.press("Enter");
    await expect(service.getByRole("alert")).toContainText("The library needs your key.");
    await service.getByLabel("Access token").fill("open sesame");
    await page.keyboard.press("Enter");
    await expect(additions.getByRole("status")).toHaveText("Added gitlab to this conversation.");

    await additions.getByRole("button", { name: "GitLab" }).click();
    await connectBy("OAuth sign-in");
    // The wait begins before the click, or the sign-in page could open while nothing listens for
    // it.
    const signIn = context.waitForEvent("page");
    await service.getByRole("button", { name: "Install" }).click();
    await (await signIn).getByRole("button", { name: "Allow" }).click();
    await expect(additions.getByRole("status")).toHaveText("Added gitlab_1 to this conversation.");
    await page.keyboard.press("Escape");

    // The first connection's tool is called by its bare name, the second's with the prefix
    // gitlab_1, since the name gitlab was taken. The message has two lines with one call on each,
    // hence "Used 2 tools" and two results.
    const calls = ["find_book", "gitlab_1_find_book"].map(
      (name) => `call: ${name} {"title": "Emma"}`,
    );
    await page.getByTestId("chat-input").fill(calls.join("\n"));
    await page.keyboard.press("Enter");
    await expect(messages).toHaveCount(2);
    await page.getByText("Used 2 tools").click();
    await expect(page.getByText(/^MCP Tool Result: /)).toHaveCount(2);
  } finally {
    await library.close();
  }
});
