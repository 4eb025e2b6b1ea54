/*
 * Checks the lookups that lead from an agent profile to its model and its skills, against a test
 * server that holds real profiles. They cover what is found, what is missing and which errors
 * reach the caller.
 */
import { expect, test } from "vitest";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import {
  resolveAgentProfileLlmSettings,
  resolveAgentProfileSkillEnablement,
  resolveDefaultProfileSkillEnablement,
} from "./profile-lookups.ts";

/**
 * The services talk to the backend that is registered, so this has to run before any of them is
 * called.
 */
async function openActiveServer() {
  const server = await openTestAgentServer();
  setRegisteredBackends(() => [server.backend]);
  return server;
}

/**
 * Saving goes by name but the lookups go by id, so the id is read back from the list. The model's
 * profile is only referred to by name and need not exist.
 */
async function saveAgentProfile(name: string, llm_profile_ref: string): Promise<string> {
  await AgentProfilesService.saveProfile(name, {
    agent_kind: "velquin",
    llm_profile_ref,
    public_skills: ["debugging"],
  });
  const { profiles } = await AgentProfilesService.listProfiles();
  return profiles.find((profile) => profile.name === name)?.id ?? "";
}

test("finds the model of an agent profile, its key enciphered", async () => {
  await openActiveServer();
  const llm = { model: "openai/gpt-4o", api_key: "the key" };
  await ProfilesService.saveProfile("fast", { llm, include_secrets: true });

  // Two steps lie behind this: the id leads to the agent profile "worker", and its reference
  // "fast" leads to the model.
  const found = await resolveAgentProfileLlmSettings(await saveAgentProfile("worker", "fast"));
  expect(found?.model).toBe("openai/gpt-4o");
  // Sent back as it is, a mask would take the place of the key.
  expect(found?.api_key).toMatch(/^[^*]{20,}$/);
  expect(found?.api_key).not.toContain("the key");

  // This agent profile exists but refers to a model profile that was never saved. That ends in
  // null, just like an unknown id.
  const lost = await saveAgentProfile("lost", "gone");
  expect(await resolveAgentProfileLlmSettings(lost)).toBeNull();
  expect(await resolveAgentProfileLlmSettings("unknown")).toBeNull();
});

test("finds the skills of an agent profile, and of the one that all agents follow", async () => {
  const { setFaults } = await openActiveServer();
  // The server makes its default profile when it is first asked for any.
  await AgentProfilesService.listProfiles();
  const worker = await saveAgentProfile("worker", "fast");
  const skills = { enabledSkills: ["debugging"], disabledSkills: [] };
  // The profile's `public_skills` come back as the enabled ones, with nothing disabled.
  expect(await resolveAgentProfileSkillEnablement(worker)).toEqual(skills);
  await AgentProfilesService.activateProfile(worker);
  // Null stands for the active profile, which is "worker" since the line before. An unknown id
  // does not fall back to it.
  expect(await resolveAgentProfileSkillEnablement(null)).toEqual(skills);
  expect(await resolveAgentProfileSkillEnablement("unknown")).toBeNull();

  expect(await resolveDefaultProfileSkillEnablement()).toMatchObject({ disabledSkills: [] });
  const profile = { method: "GET", path: "/api/agent-profiles/default" };
  // A default profile that doesn't exist is an ordinary answer and gives null. The 500 below must
  // be thrown instead, or a broken server would look like one without a default profile.
  await setFaults({ ...profile, status: 404 });
  expect(await resolveDefaultProfileSkillEnablement()).toBeNull();
  await setFaults({ ...profile, status: 500 });
  await expect(resolveDefaultProfileSkillEnablement()).rejects.toMatchObject({ status: 500 });
});
