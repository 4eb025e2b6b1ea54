/*
 * Checks that an action awaiting confirmation inside a delegated task is announced in the
 * conversation that delegated it, and can be reached from there. A local endpoint plays the model
 * with four scripted answers, and a model profile and an agent profile point the leading agent at
 * it. The profiles and settings live on the stack's server, so they have to be in place before the
 * message is sent, and the confirmation mode and title preference are set once more at the end.
 */
import { AgentProfilesClient, ProfilesClient, SettingsClient } from "@velquin/agent-server-client";
import { expect } from "@playwright/test";
import {
  openTestEndpoint,
  streamed,
  toolCall,
} from "../platform/agent-server/src/models/open-test-endpoint.ts";
import { savePreferences, settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

test("a step tells that its task waits for the user, and leads there", async ({ page, stack }) => {
  const server = { host: stack.address, apiKey: stack.sessionApiKey };
  await settleIn(stack, page);
  // Whatever model wrote it would take an answer from the others.
  await savePreferences(stack, { title_llm_profile: "rehearsal" });
  // The answers follow the course of the talk: the leader delegates, the reviewer asks for a
  // command, the reviewer concludes, and the leader concludes.
  const endpoint = await openTestEndpoint(
    streamed([toolCall("task", { subagent_type: "reviewer", prompt: "Read it all." })]),
    streamed([toolCall("terminal", { command: "ls" })]),
    streamed([{ content: "It is well." }]),
    streamed([{ content: "The reviewer is content." }]),
  );
  const agents = new AgentProfilesClient(server);
  const settings = new SettingsClient(server);
  const ask = (confirmation_mode: boolean) =>
    settings.updateSettings({
      conversation_settings_diff: { confirmation_mode, security_analyzer: null },
    });
  try {
    const { model, baseUrl } = endpoint.access;
    const llm = { model, base_url: baseUrl, stream: true };
    await new ProfilesClient(server).saveProfile("told", { llm, include_secrets: true });
    await agents.saveAgentProfile("leader", {
      agent_kind: "velquin",
      llm_profile_ref: "told",
      tools: ["terminal", "task_tool_set"].map((name) => ({ name, params: {} })),
    });
    const { profiles } = await agents.listAgentProfiles();
    await agents.activateAgentProfile(profiles.find(({ name }) => name === "leader")?.id ?? "");
    // Without confirmation the reviewer's command would run at once, and there would be nothing to
    // wait for.
    await ask(true);
    await page.goto("/");
    await page.getByTestId("chat-input").fill("Have it reviewed.");
    await page.keyboard.press("Enter");

    await expect(page.getByText("Waiting for your approval")).toBeVisible();
    await page.getByRole("link", { name: "reviewer: Read it all" }).click();
    await page.getByRole("button", { name: "Confirm action" }).click();
    await expect(page.getByTestId("agent-message")).toContainText("It is well.");
    // Leads from the reviewer's conversation back to the leader's, where the fourth answer
    // belongs.
    await page.getByTestId("project-message-header").getByRole("link").click();
    await expect(page.getByTestId("agent-message")).toContainText("The reviewer is content.");
  } finally {
    await ask(false);
    await savePreferences(stack, { title_llm_profile: null });
    await endpoint.close();
  }
});
