/*
 * Runs the migration of the profile "default" against a test agent server that still has its agent
 * in the settings. The code under test reaches the server through a relay, which records the
 * requests and lets a test act at a chosen one. Setup and checks use clients that talk to the
 * server directly, so they don't show up among the recorded requests. The tests cover the moved
 * values, a single run, a switch of backends midway and settings that can't be read.
 */
import { QueryClient } from "@tanstack/react-query";
import {
  type AgentProfileDraft,
  AgentProfilesClient,
  ProfilesClient,
  SettingsClient,
  type SettingsUpdate,
} from "@velquin/agent-server-client";
import { DEFAULT_ENABLED_SKILL_NAMES } from "@velquin/extensions/skills";
import { expect, test } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { openTestRelay } from "#/api/open-test-relay.ts";
import { ensureDefaultAgentProfileMigrated } from "./default-agent-profile-migration.ts";

const select = (backendId: string) => setActiveBackendSelection({ backendId, orgId: null });

/** An agent server from the time before profiles. */
async function openOldServer(update: SettingsUpdate, defaultProfile: AgentProfileDraft) {
  const { backend, setFaults } = await openTestAgentServer();
  const settings = new SettingsClient(backend);
  const profiles = new AgentProfilesClient(backend);
  await settings.updateSettings(update);
  await profiles.saveAgentProfile("default", defaultProfile);
  // The migration puts the name of the active LLM profile into "default", so "main" has to exist
  // and be activated first.
  await new ProfilesClient(backend).saveProfile("main", {
    llm: { model: "openai/gpt-4o", api_key: "hush" },
    include_secrets: true,
  });
  await new ProfilesClient(backend).activateProfile("main");

  // The relay calls through this variable, so a test can set its action after the relay has been
  // opened.
  let onRequest = (_index: number) => {};
  const relay = await openTestRelay(backend, (_request, index) => onRequest(index));
  setRegisteredBackends(() => [relay.backend]);
  select(backend.id);
  const queryClient = new QueryClient();
  return {
    backend,
    setFaults,
    received: relay.received,
    beforeRequest: (action: typeof onRequest) => {
      onRequest = action;
    },
    // The calls of one test share a query client, and with it the cached outcome of a migration
    // that succeeded.
    migrate: () => ensureDefaultAgentProfileMigrated(queryClient, backend.id),
    // Asks for encrypted secrets, as masked ones would look the same whatever was stored.
    readProfile: async () =>
      (await profiles.getAgentProfile("default", { exposeSecrets: "encrypted" })).profile,
    isMarked: async () =>
      (await settings.getSettings()).misc_settings.app_preferences.default_profile_migrated ===
      true,
  };
}

/**
 * `critic_api_key` and `future` are there to be left behind: the profile expected below has
 * neither in its `verification`.
 */
const oldSettings = {
  agent_settings_diff: {
    condenser: { enabled: false },
    verification: { critic_enabled: true, critic_api_key: "hush", future: 1 },
    agent_context: { system_message_suffix: "Be brief." },
    persona: "pirate",
  },
  misc_settings_diff: { app_preferences: { disabled_skills: ["my own"] } },
};
/**
 * The two lists of references differ from null, so the test can see the migration replace them.
 */
const oldProfile: AgentProfileDraft = {
  agent_kind: "velquin",
  mcp_server_refs: ["git"],
  secret_refs: [],
  verification: { critic_api_key: "hush" },
};

// In the second case the settings belong to an ACP agent, so its persona stays out of the profile,
// while the references and skills are still brought over.
test.each([
  [
    "an agent of the product",
    oldSettings,
    {
      condenser: { enabled: false, max_size: 240 },
      verification: { critic_enabled: true, enable_iterative_refinement: false },
      system_message_suffix: "Be brief.",
      persona: "pirate",
    },
  ],
  [
    "another agent",
    { ...oldSettings, agent_settings_diff: { agent_kind: "acp", persona: "pirate" } },
    {},
  ],
])("the settings of %s come into the profile once", async (_agent, update, fromSettings) => {
  const { migrate, readProfile, received } = await openOldServer(update, oldProfile);
  const before = await readProfile();
  // Two calls at once share one fetch of the same query. The setup saved revision 1, so a single
  // save gives revision 2.
  await Promise.all([migrate(), migrate()]);
  expect(await readProfile()).toEqual({
    ...before,
    revision: 2,
    llm_profile_ref: "main",
    mcp_server_refs: null,
    secret_refs: null,
    public_skills: DEFAULT_ENABLED_SKILL_NAMES,
    disabled_skills: ["my own"],
    ...fromSettings,
  });
  // A mask in a request body would mean that it was saved over the real secret.
  expect(received.map(({ body }) => body).join()).not.toContain("***");

  const { length } = received;
  // The finished query never goes stale, so this call sends no request.
  await migrate();
  expect(received).toHaveLength(length);
});

test("a profile that runs another agent stays as it is", async () => {
  const { migrate, readProfile, isMarked } = await openOldServer(oldSettings, {
    agent_kind: "acp",
    acp_server: "codex",
  });
  await migrate();
  expect(await readProfile()).toMatchObject({ revision: 1 });
  // Marked although nothing was moved, so that the next start needn't look again.
  expect(await isMarked()).toBe(true);
});

// Step -1 switches before the migration starts, the others when the relay gets the request of that
// index.
test.each([-1, 0, 1, 2, 3, 4, 5])(
  "a user who goes to another server at step %i finds both servers whole",
  async (step) => {
    const other = await openTestAgentServer();
    const { backend, beforeRequest, migrate, received, readProfile, isMarked } =
      await openOldServer(oldSettings, oldProfile);
    setRegisteredBackends((backends) => [...backends, { ...other.backend, id: "other" }]);
    beforeRequest((index) => {
      if (index === step) select("other");
    });
    if (step < 0) select("other");
    await expect(migrate()).rejects.toThrow("ENVIRONMENT_CHANGED");
    // The request that sets off the switch is counted too: at step 2 the indexes 0, 1 and 2 have
    // arrived, which makes three.
    expect(received).toHaveLength(step + 1);
    expect(await other.getRequests()).toEqual([]);
    expect(await isMarked()).toBe(false);

    beforeRequest(() => {});
    select(backend.id);
    // A failed query has left no data behind, so the same call runs the migration anew.
    await migrate();
    expect(await readProfile()).toMatchObject({ persona: "pirate", llm_profile_ref: "main" });
    expect(await isMarked()).toBe(true);
  },
);

test("settings that can't be read change nothing", async () => {
  const { migrate, readProfile, isMarked, setFaults } = await openOldServer(
    oldSettings,
    oldProfile,
  );
  const before = await readProfile();
  // The fault hits one request. The migration uses it up, as its query doesn't retry, and
  // `isMarked` can read the settings again.
  await setFaults({ method: "GET", path: "/api/settings", status: 403, times: 1 });
  await expect(migrate()).rejects.toMatchObject({ status: 403 });
  expect(await readProfile()).toEqual(before);
  expect(await isMarked()).toBe(false);
});
