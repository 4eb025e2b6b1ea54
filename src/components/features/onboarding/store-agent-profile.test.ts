/*
 * Checks how onboarding stores an agent profile and which language model it starts from, against a
 * test agent server instead of mocked calls. Each test opens its own server and makes it the
 * active backend, then prepares profiles through the clients, runs the onboarding functions and
 * reads the result back from the server.
 */
import { QueryClient } from "@tanstack/react-query";
import { AgentProfilesClient, ProfilesClient } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import {
  getActiveBackend,
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { updateDefaultAgentProfile } from "#/hooks/agent-profiles/update-agent-profiles.ts";
import { llmProfileMirrored } from "#/utils/profiles/agent-profile-changes.ts";
import { loadOnboardingProfile } from "./load-onboarding-profile.ts";
import { storeOnboardingAgentProfile } from "./store-agent-profile.ts";

async function openServer() {
  const { backend, setFaults } = await openTestAgentServer();
  // Registered before it is selected, since the selection refers to the backend only by its id.
  // The tests then get it from `getActiveBackend`.
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  const agents = new AgentProfilesClient(backend);
  return {
    agents,
    llms: new ProfilesClient(backend),
    setFaults,
    read: async (name: string) =>
      (await agents.getAgentProfile(name, { exposeSecrets: "encrypted" })).profile,
  };
}

test("the default profile follows the choice, and loses nothing that is written at the same time", async () => {
  const { agents, read } = await openServer();
  await agents.saveAgentProfile("default", {
    agent_kind: "velquin",
    llm_profile_ref: "old",
    available_llm_profile_refs: ["old"],
    verification: { critic_enabled: true, critic_api_key: "hush" },
  });
  const before = await read("default");
  const queryClient = new QueryClient();
  // Deliberately not awaited: this update and the one below overlap, and both write "default".
  // Without turns, one could overwrite what the other has written.
  void updateDefaultAgentProfile(queryClient, llmProfileMirrored("new"));
  const agent = { agent_kind: "velquin", llm_profile_ref: "new" } as const;
  const id = await storeOnboardingAgentProfile(queryClient, getActiveBackend(), agent);
  // Spreading `before` proves that the critic settings and the id survive. "old" stays among the
  // available models and "new" is added once, although two writes bring it.
  expect(await read("default")).toEqual({
    ...before,
    revision: expect.any(Number),
    llm_profile_ref: "new",
    available_llm_profile_refs: ["old", "new"],
  });
  expect(id).toBe(before.id);
});

test("an external agent gets a profile once, under a name that nobody else has", async () => {
  const { agents, read } = await openServer();
  const store = (acp_server: string) =>
    storeOnboardingAgentProfile(new QueryClient(), getActiveBackend(), {
      agent_kind: "acp",
      acp_server,
    });
  // Takes the plain name for an agent of another kind, so the search has to move on to "codex-2".
  await agents.saveAgentProfile("codex", { agent_kind: "velquin", llm_profile_ref: "mine" });
  const id = await store("codex");
  // Still at revision 1, so the user's own profile was not written to.
  expect(await read("codex")).toMatchObject({ agent_kind: "velquin", revision: 1 });
  expect(await read("codex-2")).toMatchObject({ id, acp_server: "codex", revision: 1 });
  // The second call finds "codex-2" as its own and returns the id without saving, which is why the
  // revision stays at 1 below.
  expect(await store("codex")).toBe(id);
  expect(await read("codex-2")).toMatchObject({ revision: 1 });

  // Hands "codex-2" to "codex-10" to another server. Together with "codex" itself, all ten names
  // that the search tries are now taken.
  for (let attempt = 2; attempt <= 10; attempt++) {
    const other = { agent_kind: "acp", acp_server: "pi" } as const;
    await agents.saveAgentProfile(`codex-${attempt}`, other);
  }
  await expect(store("codex")).rejects.toThrow("No free agent profile name for codex");
});

test("the onboarding goes on with the language model that new conversations use", async () => {
  const { agents, llms, setFaults } = await openServer();
  const load = () => loadOnboardingProfile(getActiveBackend());
  // A server without any profiles gives no name and an empty config, not an error.
  expect(await load()).toEqual({ profileName: null, config: {} });

  for (const name of ["home", "work"]) {
    const llm = { model: `openai/${name}`, api_key: "sk-secret" };
    await llms.saveProfile(name, { llm, include_secrets: true });
  }
  await agents.saveAgentProfile("default", { agent_kind: "velquin", llm_profile_ref: "home" });
  expect(await load()).toMatchObject({ profileName: "home" });
  // The default agent profile still refers to "home". Once the list of agent profiles answers 404,
  // the activated "work" has to be used instead.
  await llms.activateProfile("work");
  // As on a server that has no agent profiles yet.
  await setFaults({ method: "GET", path: "/api/agent-profiles", status: 404 });
  const { profileName, config } = await load();
  expect(profileName).toBe("work");
  // The key must come back encrypted, not as the "sk-secret" that was saved.
  const encrypted = expect.stringMatching(/^vq-secret/);
  expect(config).toMatchObject({ model: "openai/work", api_key: encrypted });
});
