import {
  AgentProfilesClient,
  type AppPreferences,
  ProfilesClient,
  SettingsClient,
} from "@velquin/agent-server-client";
import type { Page } from "@playwright/test";
import { chooseRehearsal } from "../platform/agent-server/src/choose-rehearsal.ts";
import type { Surroundings } from "./create-surroundings.ts";

/** Journeys of one worker share their stack, so each says what it needs the user to have chosen. */
export async function savePreferences(
  { address, sessionApiKey }: Pick<Surroundings, "address" | "sessionApiKey">,
  preferences: AppPreferences,
): Promise<void> {
  const settings = new SettingsClient({ host: address, apiKey: sessionApiKey });
  await settings.updateSettings({ misc_settings_diff: { app_preferences: preferences } });
}

/** Gives the user an agent that needs no key, whichever an earlier journey has left active. */
export async function chooseRehearsingAgent(stack: Surroundings): Promise<string | undefined> {
  const server = { host: stack.address, apiKey: stack.sessionApiKey };
  await chooseRehearsal(server);
  // What an earlier journey has set up has gone with it: the MCP servers, and the endpoints of models.
  const settings = new SettingsClient(server);
  const { agent_settings } = await settings.getSettings();
  for (const key of Object.keys(agent_settings.mcp_config ?? {}))
    await settings.deleteMcpServer(key);
  const models = new ProfilesClient(server);
  const { profiles: known } = await models.listProfiles();
  for (const { name } of known) if (name !== "rehearsal") await models.deleteProfile(name);
  const agents = new AgentProfilesClient(server);
  const { profiles } = await agents.listAgentProfiles();
  const usual = profiles.find(({ name }) => name === "default");
  if (usual) await agents.activateAgentProfile(usual.id);
  return usual?.id;
}

/** As for a user who has been asked everything, and has an agent that needs no key. */
export async function settleIn(stack: Surroundings, page: Page, language: string | null = null) {
  await savePreferences(stack, { user_consents_to_analytics: false, language });
  await chooseRehearsingAgent(stack);
  await page.addInitScript(() => localStorage.setItem("velquin-onboarded", "1"));
}

/** The same before a language model has been chosen. */
export async function settleInWithoutModel(stack: Surroundings, page: Page) {
  await settleIn(stack, page);
  const models = new ProfilesClient({ host: stack.address, apiKey: stack.sessionApiKey });
  const { profiles } = await models.listProfiles();
  for (const { name } of profiles) await models.deleteProfile(name);
  return models;
}
