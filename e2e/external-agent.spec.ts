/*
 * Lets an external agent, a rehearsal program run as a subprocess, take the place of the usual
 * one. The first test sets it up in the browser, including the key it needs before it lists its
 * models; the second saves its profile through the API and follows two writes to the same file
 * through their approvals. Both run inside withOwnAgent, which puts the former agent back
 * afterwards.
 */
import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { resolve } from "node:path";
import { AgentProfilesClient, SettingsClient } from "@velquin/agent-server-client";
import { expect } from "@playwright/test";
import type { Surroundings } from "./create-surroundings.ts";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

/**
 * Resolved to a full path, so that the command works from whatever folder the agent is started in.
 */
const loader = createRequire(import.meta.url).resolve("tsx");
const program = resolve(import.meta.dirname, "../platform/agent-server/src/acp/rehearsal-agent.ts");
const command = [process.execPath, "--import", loader, program];

/** The other journeys of the worker go on with the agent that was active before. */
async function withOwnAgent(
  stack: Surroundings,
  run: (profiles: AgentProfilesClient) => Promise<void>,
) {
  const profiles = new AgentProfilesClient({ host: stack.address, apiKey: stack.sessionApiKey });
  // Remembered before anything is changed, and activated again even when the run fails. If no
  // profile was active, there is nothing to go back to.
  const { active_agent_profile_id: usual } = await profiles.listAgentProfiles();
  try {
    await run(profiles);
  } finally {
    if (usual) await profiles.activateAgentProfile(usual);
  }
}

test("an external agent shows its models once it has its key, and answers in a conversation", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  await withOwnAgent(stack, async () => {
    // The form begins with an agent that would first have to be downloaded.
    await page.route("**/api/acp/discover_models", (route) =>
      route.request().postDataJSON().agent_settings.acp_server === "custom"
        ? route.continue()
        : route.fulfill({ json: { available_models: [], efforts_by_model: {} } }),
    );
    await page.goto("/agents");
    await page.getByTestId("add-agent-profile").click();
    await page.getByTestId("agent-profile-name").fill("outsider");
    await page.getByText("ACP (external subprocess)").click();
    // The form takes the command as one line of text, unlike the API below, which gets a list. The
    // extra argument makes the agent ask for a key.
    await page.getByTestId("agent-acp-command").fill([...command, "--needs-key"].join(" "));
    await page.getByTestId("agent-secrets-section").getByText("Secrets").first().click();
    // Without the key there is no list of models to choose from, only a field to type one into.
    // Once the secret is saved, the list offers Thorough.
    await expect(page.getByTestId("agent-acp-custom-model")).toBeVisible();

    await page.getByTestId("agent-secrets-add").click();
    await page.getByTestId("name-input").fill("REHEARSAL_API_KEY");
    await page.getByTestId("value-input").fill("open sesame");
    await page.keyboard.press("Enter");
    await page.getByTestId("agent-acp-model").click();
    await page.getByRole("option", { name: "Thorough" }).click();
    await page.getByTestId("save-agent-profile").click();
    const profile = page.getByTestId("agent-profile-outsider");
    await profile.getByTestId("agent-profile-menu-button").click();
    await page.getByTestId("agent-profile-set-active").click();
    await expect(profile).toContainText("Active");

    // Activating comes before the new chat, since the conversation is to begin with this agent.
    await page.getByRole("link", { name: "New Chat" }).click();
    // The box of the conversation before stands there until then.
    await expect(page).toHaveURL(/\/conversations\/?(\?.*)?$/);
    await page.getByTestId("chat-input").fill("play: recall");
    await page.keyboard.press("Enter");
    await expect(page.getByTestId("agent-message")).toContainText("I have heard:");
  });
});

test("an external agent changes files only as the user has seen and allowed it", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  const client = { host: stack.address, apiKey: stack.sessionApiKey };
  const settings = new SettingsClient(client);
  // Switches the asking on and off for conversations begun afterwards. The inner finally below
  // switches it off before withOwnAgent restores the profile.
  const alwaysAsk = (confirmation_mode: boolean) =>
    settings.updateSettings({
      conversation_settings_diff: { confirmation_mode, security_analyzer: null },
    });
  await withOwnAgent(stack, async (profiles) => {
    await profiles.saveAgentProfile("external", {
      agent_kind: "acp",
      acp_server: "custom",
      acp_command: command,
    });
    // The profile is saved under a name but activated by its id, so it has to be read back first.
    const { profile } = await profiles.getAgentProfile("external");
    await profiles.activateAgentProfile(profile.id);
    await alwaysAsk(true);
    try {
      await page.goto("/");
      const composer = page.getByTestId("chat-input");
      // Three instructions in one message: two writes to a.txt, each closed by "end", and a last
      // answer. The first write creates the file, the second changes it, so the two questions look
      // different.
      await composer.fill("write: a.txt\nold\nend\nwrite: a.txt\nnew\nend\nsay slowly: All done");
      await composer.press("Enter");

      const action = page.getByTestId("whole-action");
      const confirm = page.getByRole("button", { name: "Confirm action" });
      await expect(action).toContainText("old");
      await confirm.click();
      // The second question shows the change as a removed and an added line, whose texts run
      // together without a break.
      await expect(action).toContainText("- old+ new");
      const path =
        (await action
          .getByText(/a\.txt$/)
          .last()
          .textContent()) ?? "";
      // While the second question is open, the file must still hold what the first approval
      // allowed.
      expect(await readFile(path, "utf8")).toBe("old");
      await confirm.click();
      await expect(page.getByTestId("agent-message")).toHaveText(/All done/);
      // Read only after the closing answer, which the agent gives when both writes are behind it.
      expect(await readFile(path, "utf8")).toBe("new");
    } finally {
      await alwaysAsk(false);
    }
  });
});
