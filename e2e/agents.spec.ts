/*
 * Takes a user without a model from the first key to an agent with a persona, against a test
 * endpoint that plays the model. The endpoint gives the same reply throughout, so the page shows
 * that an answer came, and the requests it recorded show what the agent was told. It has to be
 * open before the profile is filled in, which takes the model and address from it.
 */
import { expect, type Page } from "@playwright/test";
import {
  openTestEndpoint,
  streamed,
  type TestReply,
} from "../platform/agent-server/src/models/open-test-endpoint.ts";
import { settleInWithoutModel } from "./save-preferences.ts";
import { test } from "./stack.ts";

/** Gives the answer to whatever the agent or the page asks. */
function answerAlways(text: string): TestReply[] {
  // Twenty equal replies leave room for requests besides the two questions, in whatever order they
  // come.
  return Array.from({ length: 20 }, () => streamed([{ content: text }]));
}

/**
 * Loading the home page first leaves the earlier chat behind, so an old reply can't satisfy the
 * check that follows.
 */
async function ask(page: Page, text: string) {
  await page.goto("/");
  await page.getByTestId("chat-input").fill(text);
  await page.getByTestId("chat-input").press("Enter");
}

test("a new user types a key and a model and gets an answer, then gives an agent a persona", async ({
  page,
  stack,
}) => {
  const endpoint = await openTestEndpoint(...answerAlways("I am really here."));
  await settleInWithoutModel(stack, page);
  await page.goto("/");
  await page.getByRole("button", { name: "Set up LLM" }).click();

  const first = page.getByTestId("first-llm-profile");
  await first.getByRole("tab", { name: "Advanced" }).click();
  await first.getByTestId("llm-custom-model-input").fill(endpoint.access.model);
  await first.getByTestId("base-url-input").fill(endpoint.access.baseUrl ?? "");
  await first.getByTestId("llm-api-key-input").fill("sk-secret");
  await first.getByTestId("save-llm-profile").click();
  await expect(first).toBeHidden();
  await ask(page, "Hello");
  await expect(page.getByTestId("agent-message")).toContainText("I am really here.");

  // Without a mouse.
  await page.goto("/agents");
  await page.getByTestId("add-agent-profile").press("Enter");
  await page.getByTestId("agent-profile-name").fill("pirate");
  const behavior = page.getByTestId("agent-behavior-section");
  await behavior.locator("summary").press("Enter");
  const mode = page.getByTestId("agent-system-prompt-mode");
  // The typed text narrows the choices, and the arrow and Enter then take the match.
  await mode.fill("Custom");
  await mode.press("ArrowDown");
  await mode.press("Enter");
  await page.getByTestId("agent-system-prompt").fill("You are a pirate.");
  await page.getByTestId("save-agent-profile").press("Enter");
  const row = page.getByTestId("agent-profile-pirate");
  await row.getByRole("button", { name: "Profile menu" }).press("Enter");
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  await expect(row).toContainText("Active");
  await ask(page, "Who are you?");
  await expect(page.getByTestId("agent-message")).toContainText("I am really here.");
  const instructions = endpoint.requests.map(({ messages }) => JSON.stringify(messages[0]));
  // The reply is the same with or without the persona, so the first message of the requests is
  // searched instead. One match is enough: requests made before the persona existed are in the
  // list too.
  expect(instructions.filter((text) => text.includes("You are a pirate."))).not.toEqual([]);
  await endpoint.close();
});
