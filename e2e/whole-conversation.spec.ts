/*
 * Leads one user through a long conversation: a side question while the agent speaks, a tool
 * server added in a dialog, a change of model, a mention of an earlier conversation, dictation and
 * finally the export. The steps build on each other, and the growing number of agent messages
 * marks how far the conversation has come. A small local server plays the transcription service,
 * and the exported document is searched for what was said and for a value that must stay out.
 */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { ProfilesClient, SettingsClient } from "@velquin/agent-server-client";
import { expect, type Page } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

/** A service that understands the same whatever is said. */
async function serveTranscriptions(text: string) {
  const server = createServer((request, response) => {
    // The body has to be read for "end" to come, though nothing looks at it. Any method gets the
    // same answer, so a browser's preflight request passes as well.
    request.resume().on("end", () => {
      response.writeHead(200, {
        "Content-Type": "application/json",
        "Access-Control-Allow-Origin": "*",
        "Access-Control-Allow-Headers": "*",
      });
      response.end(JSON.stringify({ text }));
    });
  });
  // Port 0 lets the system pick a free one, which is known once the server listens.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const { port } = server.address() as AddressInfo;
  return { baseUrl: `http://127.0.0.1:${port}/v1`, close: () => server.close() };
}

const input = (page: Page) => page.getByTestId("chat-input");
const answers = (page: Page) => page.getByTestId("agent-message");

/**
 * Adds a tool server to the open conversation by way of the dialog, and returns when the page has
 * confirmed it and the dialog was told to close.
 */
async function attachLibrary(page: Page) {
  await page.getByRole("button", { name: "More actions" }).click();
  await page.getByRole("menuitem", { name: "Add MCP" }).click();
  const dialog = page.getByRole("dialog", { name: "Add MCP" });
  await dialog.getByRole("button", { name: "Add custom server" }).click();
  await dialog.getByTestId("server-type-dropdown").click();
  await page.getByRole("option", { name: "STDIO" }).click();
  await dialog.getByTestId("name-input").fill("library");
  await dialog.getByTestId("command-input").fill(process.execPath);
  const program = join(import.meta.dirname, "../platform/agent-server/src/mcp/rehearsal-server.ts");
  // One argument goes on each line. The loader is given by its resolved address, so it doesn't
  // depend on the directory in which the server is started.
  const args = ["--import", import.meta.resolve("tsx"), program];
  await dialog.getByTestId("args-input").fill(args.join("\n"));
  // The export at the end is searched for a word of this value, so the two have to be changed
  // together.
  await dialog.getByTestId("env-input").fill("REHEARSAL_API_KEY=open sesame 4711");
  await dialog.getByTestId("submit-button").click();
  await expect(dialog.getByRole("status")).toHaveText("Added library to this conversation.");
  await page.keyboard.press("Escape");
}

test("the user steers a conversation with commands, his voice and a tool of his own, and keeps it as a document", async ({
  page,
  stack,
}) => {
  const server = { host: stack.address, apiKey: stack.sessionApiKey };
  await settleIn(stack, page);
  const models = new ProfilesClient(server);
  await models.saveProfile("second", {
    llm: { model: "rehearsal/rehearsal" },
    include_secrets: false,
  });
  await new SettingsClient(server).updateExperimentalFeature("conversation_mentions", true);
  const ear = await serveTranscriptions("run: echo spoken");
  // Runs before the page's own scripts, in the browser, where the test's variables don't exist;
  // hence the endpoint is handed over as an argument.
  await page.addInitScript(
    (endpoint) => localStorage.setItem("velquin-transcription-endpoint", endpoint),
    JSON.stringify({ baseUrl: ear.baseUrl }),
  );
  try {
    await page.goto("/");
    await input(page).fill("An earlier conversation");
    await page.keyboard.press("Enter");
    await expect(answers(page)).toHaveCount(1);

    await page.getByRole("link", { name: "New Chat" }).click();
    // The box of the conversation before stands there until then.
    await expect(page).toHaveURL(/\/conversations\/?(\?.*)?$/);
    // The slow answer keeps the agent busy long enough for the side question and the dialog below.
    await input(page).fill(
      "say slowly: This takes its time, and the user has a question meanwhile.",
    );
    await page.keyboard.press("Enter");
    await expect(page).toHaveURL(/conversations\/[\da-f-]{32}/);

    // While the agent speaks.
    await input(page).pressSequentially("/bt");
    await page.keyboard.press("Enter");
    await input(page).pressSequentially("what is this?");
    await page.keyboard.press("Enter");
    await expect(page.getByTestId("btw-messages")).toContainText("You said: what is this?");
    await page.getByRole("button", { name: "Got it" }).click();
    await attachLibrary(page);
    // The slow answer is the one message here: the side question was answered in a place of its
    // own.
    await expect(answers(page)).toHaveCount(1);

    await input(page).pressSequentially("/mod");
    await page.keyboard.press("Enter");
    await expect(page.getByRole("option", { name: "/model second" })).toBeVisible();
    // Adds to what the menu left in the box, where fill would replace it. Tab completes the name
    // and Enter sends the command.
    await input(page).pressSequentially("sec");
    await page.keyboard.press("Tab");
    await page.keyboard.press("Enter");
    await expect(page.getByTestId("chat-scroll")).toContainText("second");

    await input(page).pressSequentially("As in #earlier");
    await expect(page.getByRole("option", { name: "An earlier conversation" })).toBeVisible();
    await page.keyboard.press("Enter");
    // The mention has become a link that holds the 32 digits of the conversation's id, with a
    // space after it to write on.
    await expect(input(page)).toHaveValue(/^As in \[.*\]\(conversation:[\da-f]{32}\) $/);
    // Replaces the mention, which therefore isn't sent.
    await input(page).fill('call: find_book {"title": "Emma"}');
    await page.keyboard.press("Enter");
    await expect(answers(page)).toHaveCount(2);

    // What is recorded in between doesn't matter, as the service gives the same text for any
    // sound.
    await page.getByRole("button", { name: "Start dictation" }).click();
    await page.getByRole("button", { name: "Stop dictation" }).click();
    await expect(input(page)).toHaveValue("run: echo spoken");
    await input(page).press("Enter");
    await expect(answers(page)).toHaveCount(3);

    await page.getByRole("button", { name: "More options" }).first().click();
    await page.getByRole("menuitem", { name: "Export" }).click();
    // Begins to wait before the click, since a download that starts earlier than the waiting would
    // be missed.
    const download = page.waitForEvent("download");
    await page.getByTestId("transcript-export-button").click();
    const transcript = await readFile(await (await download).path(), "utf8");
    expect(transcript).toContain("Emma");
    expect(transcript).toContain("echo spoken");
    expect(transcript).not.toContain("sesame");
  } finally {
    ear.close();
    await models.deleteProfile("second");
  }
});
