import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { resolve } from "node:path";
import { AgentProfilesClient, SettingsClient } from "@velquin/agent-server-client";
import { expect } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

const loader = createRequire(import.meta.url).resolve("tsx");
const program = resolve(import.meta.dirname, "../platform/agent-server/src/acp/rehearsal-agent.ts");

test("an external agent changes files only as the user has seen and allowed it", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  const client = { host: stack.address, apiKey: stack.sessionApiKey };
  const profiles = new AgentProfilesClient(client);
  const settings = new SettingsClient(client);
  const alwaysAsk = (confirmation_mode: boolean) =>
    settings.updateSettings({
      conversation_settings_diff: { confirmation_mode, security_analyzer: null },
    });
  const { active_agent_profile_id: usual } = await profiles.listAgentProfiles();
  await profiles.saveAgentProfile("external", {
    agent_kind: "acp",
    acp_server: "custom",
    acp_command: [process.execPath, "--import", loader, program],
  });
  const { profile } = await profiles.getAgentProfile("external");
  await profiles.activateAgentProfile(profile.id);
  await alwaysAsk(true);
  try {
    await page.goto("/");
    const composer = page.getByTestId("chat-input");
    await composer.fill("write: a.txt\nold\nend\nwrite: a.txt\nnew\nend\nsay slowly: All done");
    await composer.press("Enter");

    const action = page.getByTestId("whole-action");
    const confirm = page.getByRole("button", { name: "Confirm action" });
    await expect(action).toContainText("old", { timeout: 20_000 });
    await confirm.click();
    await expect(action).toContainText("- old+ new");
    const path =
      (await action
        .getByText(/a\.txt$/)
        .last()
        .textContent()) ?? "";
    expect(await readFile(path, "utf8")).toBe("old");
    await confirm.click();
    await expect(page.getByTestId("agent-message")).toHaveText(/All done/);
    expect(await readFile(path, "utf8")).toBe("new");
  } finally {
    await alwaysAsk(false);
    if (usual) await profiles.activateAgentProfile(usual);
  }
});
