/*
 * Checks what is left on an agent server after a save that is cut short, refused or repeated. Each
 * test calls openServers, opens a profile and saves what it got. The code under test reaches the
 * first server through a relay, which records the requests and can change the selected backend in
 * the middle of a save, while the checks read from that server directly. The selection and the
 * registered backends are shared state, so openServers sets both anew for each test.
 */
import { QueryClient } from "@tanstack/react-query";
import { AgentProfilesClient, ProfilesClient, SettingsClient } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { openTestRelay } from "#/api/open-test-relay.ts";
import { isProjectAgentProfileName } from "#/utils/profiles/project-agent-profile-name.ts";
import { openAgentProfile, openNewAgentProfile } from "./open-agent-profile.ts";
import { saveOpenedProfile } from "./save-opened-profile.ts";

/**
 * Changes the selection through the same store from which opening a profile takes its backend.
 */
const select = (backendId: string) => setActiveBackendSelection({ backendId, orgId: null });

/**
 * With isDirty false the save skips the credentials, so this save function isn't called.
 */
const noCredentials = { isDirty: false, save: async () => true, reset() {} };

/** An agent server with LLM profiles, an MCP server and an agent, and another one to go to. */
async function openServers() {
  const { backend } = await openTestAgentServer();
  const other = await openTestAgentServer();
  const llmProfiles = new ProfilesClient(backend);
  for (const name of ["first", "second"]) {
    const llm = { model: "openai/gpt-5.5", api_key: "hush" };
    await llmProfiles.saveProfile(name, { llm, include_secrets: true });
  }
  await llmProfiles.activateProfile("first");
  const settings = new SettingsClient(backend);
  // Marks the migration as done, since the default profile is written by hand below.
  const app_preferences = { default_profile_migrated: true };
  await settings.updateSettings({ misc_settings_diff: { app_preferences } });
  await settings.createMcpServer("git", { transport: "stdio", command: "git-mcp" });
  const profiles = new AgentProfilesClient(backend);
  // A secret inside the profile, so that the tests can see whether it survives a save.
  const verification = { critic_api_key: "hush" };
  for (const name of ["default", "mine"]) {
    const llm_profile_ref = "first";
    const agent = { agent_kind: "velquin" as const, persona: name, llm_profile_ref, verification };
    await profiles.saveAgentProfile(name, agent);
  }

  // The relay calls whatever this variable holds at the time, so leaveAt can replace it after the
  // relay has been opened.
  let onRequest = (_index: number) => {};
  const relay = await openTestRelay(backend, (_request, index) => onRequest(index));
  // Only the relay is registered for the first server. The clients above go past it, so their
  // requests are neither counted nor able to set off a switch.
  setRegisteredBackends(() => [relay.backend, { ...other.backend, id: "other" }]);
  select(backend.id);
  return {
    queryClient: new QueryClient(),
    relay,
    other,
    home: backend.id,
    settings,
    llmProfiles,
    /** But for those that projects bring along. */
    listNames: async () => {
      const names = (await profiles.listAgentProfiles()).profiles.map(({ name }) => name);
      return names.filter((name) => !isProjectAgentProfileName(name));
    },
    read: async (name: string) =>
      (await profiles.getAgentProfile(name, { exposeSecrets: "encrypted" })).profile,
    /** The request of that number, counted from now, finds the user on another backend. */
    leaveAt: (step: number) => {
      // Counts from the requests received so far: after five of them, step 1 means the request
      // with index 6.
      const first = relay.received.length;
      onRequest = (index) => {
        if (index - first === step) select("other");
      };
    },
  };
}

test("a renamed profile keeps its id, its secrets and its name, wherever the user leaves", async () => {
  const { queryClient, leaveAt, home, other, listNames, read } = await openServers();
  const before = await read("mine");
  const opened = await openAgentProfile(queryClient, "mine");
  const save = (name: string) => {
    const fields = { agent_kind: "velquin" as const, llm_profile_ref: "second" };
    return saveOpenedProfile(queryClient, opened, name, fields, noCredentials);
  };
  // The list and the renaming; the save is the third request, and then all is done.
  for (const step of [0, 1]) {
    leaveAt(step);
    // The opened profile is bound to the backend it came from, so the save must fail instead of
    // going on with the newly selected one.
    await expect(save("yours")).rejects.toThrow("ENVIRONMENT_CHANGED");
    select(home);
  }
  // The second round was stopped only after its renaming had reached the server.
  expect(await listNames()).toEqual(["default", "yours"]);
  expect(await other.getRequests()).toEqual([]);

  // No coming request has this number, so the user stays from here on.
  leaveAt(-1);
  // The opened record still says "mine" while the server says "yours". Only the id leads to the
  // right profile, first for this renaming and then for the one back.
  await save("theirs");
  await save("mine");
  expect(await listNames()).toEqual(["default", "mine"]);
  // The edit names just the kind and the model; persona, verification and id must come from the
  // record that was read.
  expect(await read("mine")).toEqual({
    ...before,
    revision: expect.any(Number),
    llm_profile_ref: "second",
  });
});

test("a new profile is like the default one, with its real secrets, and replaces no other", async () => {
  const { queryClient, relay, read } = await openServers();
  const opened = await openNewAgentProfile(queryClient);
  const fields = { agent_kind: "velquin" as const, llm_profile_ref: "second" };
  await saveOpenedProfile(queryClient, opened, "new", fields, noCredentials);
  // The persona is copied from the default profile, but the model comes from the fields, because a
  // new agent doesn't inherit that.
  expect(await read("new")).toMatchObject({ persona: "default", llm_profile_ref: "second" });
  const save = relay.received.findLast(({ line }) => line.includes("/agent-profiles/new"));
  expect(save?.body).toContain("critic_api_key");
  // A masked value here would be stored in place of the key.
  expect(save?.body).not.toContain("***");

  // Nothing was loaded, so there is no profile to rename, and a listed "mine" can only belong to
  // another one.
  const another = saveOpenedProfile(queryClient, opened, "mine", fields, noCredentials);
  await expect(another).rejects.toThrow("NAME_TAKEN");
  expect(await read("mine")).toMatchObject({ persona: "mine" });
});

test("the default profile changes the settings that it follows", async () => {
  const { queryClient, settings, llmProfiles, read } = await openServers();
  const opened = await openAgentProfile(queryClient, "default");
  // Empty lists mean that the user has chosen no servers and no secrets.
  const fields = {
    agent_kind: "velquin" as const,
    llm_profile_ref: "second",
    mcp_server_refs: [],
    secret_refs: [],
  };
  await saveOpenedProfile(queryClient, opened, "default", fields, noCredentials);
  // The profile itself stores null for both; the choice of servers goes to the settings, where git
  // gets switched off.
  expect(await read("default")).toMatchObject({ mcp_server_refs: null, secret_refs: null });
  expect((await llmProfiles.listProfiles()).active_profile).toBe("second");
  const { agent_settings } = await settings.getSettings();
  expect(agent_settings.mcp_config).toMatchObject({ git: { enabled: false } });
  // Opened again, the list is put together from the enabled servers, of which none is left.
  expect((await openAgentProfile(queryClient, "default")).override).toMatchObject({
    mcp_server_refs: [],
  });
});

test("credentials that can't be saved end the save", async () => {
  const { queryClient, listNames } = await openServers();
  const opened = await openNewAgentProfile(queryClient);
  // False stops the save before the name is claimed, so no profile "new" may appear.
  const credentials = { ...noCredentials, isDirty: true, save: async () => false };
  const fields = { agent_kind: "acp" as const, acp_server: "codex" };
  expect(await saveOpenedProfile(queryClient, opened, "new", fields, credentials)).toBe(false);
  expect(await listNames()).toEqual(["default", "mine"]);
});
