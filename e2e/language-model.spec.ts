/*
 * Takes a user without a model through the settings form, with a scripted endpoint in place of a
 * provider. A refused key must show the provider's message and store nothing; an accepted one must
 * lead to an answer in the chat.
 */
import { expect } from "@playwright/test";
import {
  openTestEndpoint,
  refused,
  streamed,
} from "../platform/agent-server/src/models/open-test-endpoint.ts";
import { settleInWithoutModel } from "./save-preferences.ts";
import { test } from "./stack.ts";

test("a new user enters a key, learns that it is wrong, and with the right one gets an answer", async ({
  page,
  stack,
}) => {
  const profiles = await settleInWithoutModel(stack, page);
  // The order follows the journey: the refusal meets the first save, "OK" the second, and "Good
  // morning." is the reply that the chat shows.
  const endpoint = await openTestEndpoint(
    refused(401, "Incorrect API key provided."),
    streamed([{ content: "OK" }]),
    streamed([{ content: "Good morning." }]),
    streamed([{ content: "A greeting" }]),
  );
  const { model, baseUrl } = endpoint.access;
  try {
    await page.goto("/agents");
    await page.getByRole("tab", { name: "Advanced" }).click();
    await page.getByLabel("Custom Model").fill(model);
    await page.getByLabel("Base URL").fill(baseUrl ?? "");
    const key = page.getByLabel("API Key");
    await key.fill("wrong");
    const save = page.getByRole("button", { name: "Save", exact: true });
    await save.click();
    await expect(page.getByRole("alert")).toContainText("Incorrect API key provided.");
    expect((await profiles.listProfiles()).profiles).toEqual([]);

    await key.fill("right");
    await save.click();
    // The field disappears once the save has gone through. Leaving the page earlier could cut the
    // request off.
    await expect(key).toBeHidden();
    await page.goto("/");
    await page.getByTestId("chat-input").fill("Hello");
    await page.keyboard.press("Enter");
    await expect(page.getByTestId("agent-message")).toContainText("Good morning.");
  } finally {
    await endpoint.close();
  }
});
