/*
 * Follows ready-made automations from a template, card or address through the setup dialog, in
 * most cases as far as a first run. Slack and GitLab are played by small HTTP servers on the local
 * machine, and saved secrets carry their addresses to the automations. A server must therefore be
 * listening and its address saved before the run begins. The tests that start servers close them
 * in a finally block, so a failed check does not leave one open.
 */
import { execFileSync } from "node:child_process";
import { once } from "node:events";
import { createReadStream } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { expect, type Page } from "@playwright/test";
import { SettingsClient } from "@velquin/agent-server-client";
import { startRehearsalServer } from "../platform/agent-server/src/mcp/start-rehearsal-server.ts";
import { openRepository } from "./open-repository.ts";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

/** Has one channel with one open question, and keeps what is posted. */
async function playSlack() {
  // The handler adds to this same array after it has been returned, so a test can poll it for
  // messages that arrive later.
  const posted: Record<string, string>[] = [];
  // Looked up by the whole request URL, so a path with a query string finds nothing here.
  const answers: Record<string, object> = {
    "/users.conversations": { channels: [{ id: "C1", name: "general" }] },
    "/conversations.history": { messages: [{ ts: "1", text: "Who reviews the release?" }] },
    "/chat.getPermalink": { permalink: "https://slack.example/1" },
  };
  const server = createServer((request, response) => {
    // The body has to be read to its end before it can be parsed. The handler's promise is not
    // awaited by the server, hence the void.
    void text(request).then((body) => {
      const { url = "" } = request;
      if (url === "/chat.postMessage") posted.push(Object.fromEntries(new URLSearchParams(body)));
      // For a path without an entry the spread adds nothing and the answer is just {"ok":true},
      // which is also what a posted message gets.
      response.end(JSON.stringify({ ok: true, ...answers[url] }));
    });
  }).listen(0, "127.0.0.1");
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  return { posted, address: `http://127.0.0.1:${port}`, close: () => server.close() };
}

/**
 * Looks inside the setup dialog only, so a button of the same name elsewhere on the page is not
 * pressed.
 */
const press = (page: Page, name: string) =>
  page.getByTestId("setup-dialog").getByRole("button", { name }).click();

test("a ready-made automation is made once, though a reload and a lost answer come between", async ({
  page,
  stack,
  pageErrors,
}) => {
  const slack = await playSlack();
  try {
    await settleIn(stack, page);
    const settings = new SettingsClient({ host: stack.address, apiKey: stack.sessionApiKey });
    await settings.upsertSecret({ name: "SLACK_BOT_TOKEN", value: "token" });
    // Points the automation's Slack calls at the server above.
    await settings.upsertSecret({ name: "SLACK_API_URL", value: slack.address });
    await page.goto("/automations/new/slack-standup-digest");
    await press(page, "Continue");
    // The second press meets the empty channel field, and the alert shows that the dialog does not
    // go on.
    await press(page, "Continue");
    await expect(page.getByRole("alert")).toHaveText("This field is required.");
    await page.getByTestId("setup-field-channel").fill("standup");

    await page.reload();
    // After the reload the dialog starts at its first step again, so one press leads back to the
    // field, which must have kept its text.
    await press(page, "Continue");
    await expect(page.getByTestId("setup-field-channel")).toHaveValue("standup");
    await press(page, "Continue");
    // Announced before the request is broken off, as the browser reports the failure at once.
    pageErrors.expect(/ERR_FAILED/);
    // The request is first carried out on the server and only then aborted for the page, so the
    // automation exists while the page believes the connection was lost. With times set to 1, the
    // second confirmation goes through untouched.
    await page.route("**/api/automation/v1", (route) => route.fetch().then(() => route.abort()), {
      times: 1,
    });
    await press(page, "Confirm and create");
    await expect(page.getByRole("alert")).toHaveText("Connection lost");
    await page.reload();
    // Confirms the same setup again after the reload. The count at the end shows that this made no
    // second automation.
    await press(page, "Confirm and create");
    await expect(page.getByRole("heading", { name: "Slack standup digest" })).toBeVisible();

    await page.getByRole("button", { name: "Run now" }).click();
    // The run goes on in the background, hence the poll. An array must match in length too, so a
    // second post would fail here.
    await expect.poll(() => slack.posted).toMatchObject([{ channel: "standup" }]);
    expect(slack.posted[0]?.text).toContain("Who reviews the release?");
    const answer = await fetch(`${stack.address}/api/automation/v1`, {
      headers: { "X-Session-API-Key": stack.sessionApiKey },
    });
    // Other journeys may have left some there.
    const { automations } = (await answer.json()) as { automations: { name: string }[] };
    // Counted by name, so that automations of other tests do not matter.
    expect(automations.filter(({ name }) => name === "Slack standup digest")).toHaveLength(1);
  } finally {
    slack.close();
  }
});

test("a ready-made task for an agent goes from its form to a first run", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  await page.goto("/automations/new/engineering-weekly");
  await press(page, "Continue");
  // The scope is written as a "run:" line, the form in which a message gives this agent a shell
  // command.
  await page.getByTestId("setup-field-scope").fill("run: echo $((40 + 2)) issues");
  await press(page, "Continue");
  await press(page, "Confirm and create");
  await page.getByRole("button", { name: "Run now" }).click();
  await expect(page.getByTestId("automation-run")).toContainText("I have followed");
});

/** A GitLab of the user's own, with one repository. */
async function playGitLab(folder: string) {
  openRepository(folder)({ "README.md": "A shop\n" });
  // Writes the lists of refs and packs that git needs to clone over plain file serving. It has to
  // come after the repository has its content, or the lists would miss it.
  execFileSync("git", ["update-server-info"], { cwd: folder });
  const server = createServer((request, response) => {
    // Drops the query and the repository's path: "/team/shop/info/refs?service=git-upload-pack"
    // becomes "info/refs", a file inside .git.
    const file = request.url?.replace(/\?.*/s, "").replace("/team/shop/", "") ?? "";
    // Pipe does not pass on read errors, so a missing file is turned into a 404 here. Without the
    // handler the error event would end the process.
    createReadStream(join(folder, ".git", file))
      .on("error", () => response.writeHead(404).end())
      .pipe(response);
  }).listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  return { address: `http://127.0.0.1:${port}`, close: () => server.close() };
}

test("a card of the home page leads over its missing server to a first run", async ({
  page,
  stack,
}) => {
  const key = "open sesame 4711";
  // The server is started with the same key that is typed into the dialog further down.
  const mcpServer = await startRehearsalServer([], { env: { REHEARSAL_API_KEY: key } });
  const gitlab = await playGitLab(join(stack.home, "shop"));
  try {
    await settleIn(stack, page);
    const settings = new SettingsClient({ host: stack.address, apiKey: stack.sessionApiKey });
    await settings.upsertSecret({ name: "GITLAB_HOST", value: gitlab.address });
    await page.goto("/");
    await page.getByRole("button", { name: "GitLab issue to merge request" }).click();
    // The card needs a GitLab server that is not set up yet, so this dialog comes before the setup
    // itself.
    const dialog = page.getByRole("dialog", { name: "GitLab" });
    await dialog.getByRole("tab", { name: "API key or token" }).click();
    await dialog.getByLabel("URL").fill(mcpServer.url);
    await dialog.getByLabel("Access token").fill(key);
    await page.keyboard.press("Enter");

    await press(page, "Continue");
    // Matches the path that the GitLab server above strips from each request.
    await page.getByTestId("setup-field-repository").fill("team/shop");
    await press(page, "Continue");
    await press(page, "Confirm and create");
    await page.getByRole("button", { name: "Run now" }).click();
    await expect(page.getByTestId("automation-run")).toContainText("Successful");
  } finally {
    gitlab.close();
    await mcpServer.close();
  }
});

test("the command with which a ready-made automation begins is sent by one Enter", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  const slack = { command: "npx", args: ["-y", "@modelcontextprotocol/server-slack"] };
  // Slack is entered in the settings before the page opens, so the template does not have to ask
  // for it first.
  await new SettingsClient({ host: stack.address, apiKey: stack.sessionApiKey }).updateSettings({
    agent_settings_diff: { mcp_config: { slack } },
  });
  await page.goto("/automations/templates");
  await page.getByRole("button", { name: "Slack channel monitor" }).click();
  await page.getByRole("button", { name: "Continue with local setup" }).click();
  const box = page.getByTestId("chat-input");
  await expect(box).toHaveValue("/slack-channel-monitor");
  await box.press("Enter");
  // The command has to appear as a sent message, since an Enter that only completed the text in
  // the box would leave none.
  await expect(page.getByTestId("user-message")).toContainText("/slack-channel-monitor");
});
