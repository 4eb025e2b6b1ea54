import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { json } from "node:stream/consumers";
import { ProfilesClient } from "@velquin/agent-server-client";
import { expect } from "@playwright/test";
import {
  refused,
  streamed,
  type TestReply,
} from "../platform/agent-server/src/models/open-test-endpoint.ts";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

type Request = { messages: { role: string; content: unknown }[]; tools?: unknown[] };

/** Each conversation of the project by what it was asked to do: they all speak at once. */
function answer({ messages, tools }: Request): TestReply {
  const say = (content: string) => streamed([{ content }]);
  const call = (...calls: [name: string, input: unknown][]) =>
    streamed(
      calls.map(([name, input], index) => ({
        tool_calls: [
          { index, id: `call_${index}`, function: { name, arguments: JSON.stringify(input) } },
        ],
      })),
    );
  if (!tools) return say("A title");
  const asked = messages.filter(({ role }) => role === "user").map((m) => JSON.stringify(m));
  const hasUsedTool = messages.at(-1)?.role === "tool";
  const isAskedTo = (task: string) => asked.some((text) => text.includes(task));
  // The others tell the coordinator of their tasks, so it comes first.
  if (isAskedTo("started this project")) {
    if (asked.length > 1 || hasUsedTool) return say("I told everybody.");
    const start = (title: string): [string, unknown] => [
      "start_conversation",
      { title, task: title },
    ];
    return call(start("Ask for the version"), start("Break down"), start("Write the notes"));
  }
  if (isAskedTo("Ask for the version")) {
    if (asked.some((text) => text.includes("2.0"))) return say("It will be 2.0.");
    if (hasUsedTool) return say("I wait for it.");
    return call(["ask_user", { question: "Which version?", options: [] }]);
  }
  if (isAskedTo("Break down")) return refused(400, "This model can't break down.");
  if (isAskedTo("Write the notes")) return say("The notes are written.");
  return say("Let us plan it.");
}

async function openTeamModel() {
  const server = createServer((request, response) => {
    void json(request).then((body) => answer(body as Request)(response));
  });
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1`,
    close() {
      server.closeAllConnections();
      server.close();
    },
  };
}

test("a conversation becomes a project, whose board tells which agent waits for the user", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  const model = await openTeamModel();
  try {
    const models = new ProfilesClient({ host: stack.address, apiKey: stack.sessionApiKey });
    const llm = { model: "openai/team", base_url: model.address, api_key: "sk-team" };
    await models.saveProfile("team", { llm, include_secrets: true });
    await models.activateProfile("team");

    await page.goto("/");
    await page.getByTestId("chat-input").fill("Plan the release");
    await page.keyboard.press("Enter");
    await expect(page.getByTestId("agent-message")).toContainText("Let us plan it.");
    await page.getByRole("button", { name: "More options" }).first().click();
    await page.getByRole("menuitem", { name: "Turn into project" }).click();

    await expect(page.getByTestId("agent-message").last()).toContainText("I told everybody.");
    await page.getByTestId("project-sidebar").getByRole("link").first().click();
    const needsYou = page.getByTestId("board-needs_you");
    await expect(needsYou.getByRole("link", { name: "Ask for the version" })).toBeVisible();
    await expect(needsYou).toContainText("Which version?");
    await expect(needsYou).toContainText("Stopped on an error");
    await expect(
      page.getByTestId("board-idle").getByRole("link", { name: "Write the notes" }),
    ).toBeVisible();

    await needsYou.getByRole("link", { name: "Ask for the version" }).click();
    const question = page.getByTestId("ask-user-card");
    await question.getByRole("textbox").fill("2.0");
    await question.getByRole("button", { name: "Send answer" }).click();
    await expect(page.getByTestId("agent-message").last()).toContainText("It will be 2.0.");
  } finally {
    model.close();
  }
});
