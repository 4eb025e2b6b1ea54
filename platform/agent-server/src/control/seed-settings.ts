/*
 * Fills a running server through its client API and not through its files. The calls go one after
 * another, secrets first, and one that fails ends the seeding without taking back what was saved
 * before.
 */
import { AgentProfilesClient, SettingsClient } from "@velquin/agent-server-client";

/** Two secrets and a second agent profile, given to a server that already answers. */
export async function seedSettings(server: {
  host: string;
  apiKey?: string | undefined;
}): Promise<void> {
  const settings = new SettingsClient(server);
  // Typed as fixed pairs, so that both parts are known to be strings.
  for (const [name, description] of [
    ["OpenAI_API_Key", "OpenAI API Key"],
    ["Google_Maps_API_Key", "Google Maps API Key"],
  ] as const) {
    await settings.upsertSecret({ name, description, value: "not real" });
  }
  const profiles = new AgentProfilesClient(server);
  await profiles.listAgentProfiles();
  await profiles.saveAgentProfile("research", {
    agent_kind: "velquin",
    llm_profile_ref: "default",
    tools: [{ name: "task_tool_set", params: {} }],
    tool_concurrency_limit: 4,
  });
}
