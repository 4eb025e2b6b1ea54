// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { expect, test } from "vitest";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import {
  getActiveBackend,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { saveHomeAcpSetting } from "./save-home-acp-setting.ts";

test("a choice goes to the active agent when that is an external one, and else to the settings", async () => {
  const { backend } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  // A new QueryClient for each call means that no profile list cached by an earlier save can
  // decide where this one goes.
  const save = (acp_model: string | null) =>
    saveHomeAcpSetting(new QueryClient(), { acp_model }, getActiveBackend());
  // No external agent's profile has been activated yet, so this choice lands in the settings.
  await save("of the settings");

  await AgentProfilesService.saveProfile("mine", {
    agent_kind: "acp",
    acp_server: "codex",
    acp_effort: "high",
  });
  const { id } = (await AgentProfilesService.getProfile("mine")).profile;
  await AgentProfilesService.activateProfile(id);
  await save("of the profile");
  const { profile } = await AgentProfilesService.getProfile("mine");
  // The effort set at creation is still there, so the patch changed the model alone and kept the
  // profile's id.
  expect(profile).toMatchObject({ id, acp_model: "of the profile", acp_effort: "high" });
  const { agent_settings } = await SettingsService.fetchSettingsFromApi();
  // The second save went to the profile only; the settings still hold the first choice.
  expect(agent_settings.acp_model).toBe("of the settings");
});
