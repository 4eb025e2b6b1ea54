// @vitest-environment jsdom
import { MutationCache, QueryClient } from "@tanstack/react-query";
import { act } from "@testing-library/react";
import { SettingsClient } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import {
  getActiveBackend,
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { fetchCloudSettings } from "#/api/settings/cloud-settings.ts";
import { openTestRelay } from "#/api/open-test-relay.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { AGENT_PROFILES_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { llmProfileMirrored } from "#/utils/profiles/agent-profile-changes.ts";
import { updateAgentProfile } from "./update-agent-profiles.ts";
import { useActivateAgentProfile } from "./use-activate-agent-profile.ts";
import { useSaveAgentProfile } from "./use-save-agent-profile.ts";

/**
 * `as const` keeps `agent_kind` at the literal type "acp" instead of a plain string, by which the
 * kinds of profile are told apart.
 */
const CODEX = { agent_kind: "acp", acp_server: "codex" } as const;

/**
 * Asks whichever backend is active at the moment of the call, so the cloud has to be selected.
 */
const readAgentKind = async () =>
  (await fetchCloudSettings(getActiveBackend())).agent_settings.agent_kind;

/**
 * Saves through the service and not through the hook, so the settings aren't brought in line yet.
 * The id is returned because activation goes by id, while saving goes by name.
 */
async function saveCodex(): Promise<string> {
  await AgentProfilesService.saveProfile("mine", CODEX);
  return (await AgentProfilesService.getProfile("mine")).profile.id;
}

test("the settings of a cloud name the agent of its active profile", async () => {
  await openTestCloud();
  const id = await saveCodex();
  const { result } = renderTestHook(() => ({
    save: useSaveAgentProfile().mutateAsync,
    activate: useActivateAgentProfile().mutateAsync,
  }));
  await act(() => result.current.save({ name: "mine", profile: CODEX }));
  // The profile is saved but not active, and a save counts for the settings only when both its
  // name and the active id match.
  expect(await readAgentKind()).not.toBe("acp");
  await act(() => result.current.activate(id));
  expect(await readAgentKind()).toBe("acp");
  // Now that the same profile is active, saving it with another kind has to change the settings as
  // well.
  await act(() => result.current.save({ name: "mine", profile: { agent_kind: "velquin" } }));
  expect(await readAgentKind()).toBe("velquin");
});

test("a user who leaves a cloud during an activation finds no settings changed", async () => {
  const { served, backend } = await openTestCloud();
  const id = await saveCodex();
  // Declared outside the loop because the relay's callback reads it at each request and has to see
  // the current round.
  let step = 0;
  const relay = await openTestRelay(backend, (_request, index) => {
    if (index === step) setActiveBackendSelection({ backendId: served.id, orgId: null });
  });
  setRegisteredBackends(() => [served, relay.backend]);
  const messages: string[] = [];
  const mutationCache = new MutationCache({
    onError: ({ message }) => void messages.push(message),
  });
  const { result } = renderTestHook(useActivateAgentProfile, new QueryClient({ mutationCache }));
  // The activation, then the list and the profile; the settings would be the fourth.
  for (step = 0; step < 3; step++) {
    relay.received.length = 0;
    // The round before ended on the other server, so the cloud has to be selected again.
    act(() => setActiveBackendSelection({ backendId: backend.id, orgId: null }));
    // Resolves even though the user has left: the activation itself went through, and what follows
    // it ends quietly.
    await act(() => result.current.mutateAsync(id));
    // At step 2 the activation, the list and the profile have arrived. A fourth request would be
    // the save of the settings.
    expect(relay.received).toHaveLength(step + 1);
  }
  // The server that the user went to must not have received the cloud's agent kind either.
  expect((await new SettingsClient({ ...served }).getSettings()).agent_settings).toMatchObject({
    agent_kind: "velquin",
  });
  expect(messages).toEqual([]);
});

test("a refused activation is taken back in the lists that showed it", async () => {
  const { planAnswer } = await openTestCloud();
  const id = await saveCodex();
  const queryClient = new QueryClient();
  // Starts with the prefix shared by the agent profile queries, so the hook finds this list among
  // those it has to change.
  const key = [...AGENT_PROFILES_QUERY_KEYS.all, "cloud", null];
  const list = await AgentProfilesService.listProfiles();
  queryClient.setQueryData(key, list);
  await planAnswer("POST", "/api/agent-profiles/*/activate", 403);
  const { result } = renderTestHook(useActivateAgentProfile, queryClient);
  const shown: unknown[] = [];
  // The new id is shown only until the refusal arrives, so it has to be recorded at each cache
  // event; afterwards the list looks untouched.
  const unsubscribe = queryClient.getQueryCache().subscribe(() => {
    shown.push(queryClient.getQueryData<typeof list>(key)?.active_agent_profile_id);
  });
  await act(() => expect(result.current.mutateAsync(id)).rejects.toMatchObject({ status: 403 }));
  unsubscribe();
  // Both checks are needed: the id was shown for a while, and the list is back to what it was.
  // Without the first, a hook that never touched the list would pass.
  expect(shown).toContain(id);
  expect(queryClient.getQueryData(key)).toEqual(list);
});

test("a cloud's profile keeps its secret when the page changes something else", async () => {
  await openTestCloud();
  const verification = { critic_api_key: "hush" };
  await AgentProfilesService.saveProfile("mine", { agent_kind: "velquin", verification });
  // The page itself never asks a cloud for this.
  const readSecret = async () => {
    const headers = { "X-Expose-Secrets": "encrypted" };
    const path = "/api/agent-profiles/mine";
    const { profile } = await callCloudProxy<{ profile: { verification: typeof verification } }>({
      method: "GET",
      path,
      headers,
    });
    return profile.verification.critic_api_key;
  };
  const secret = await readSecret();
  // The job reads the profile with encrypted secrets and saves it whole. Had it read them masked,
  // the mask would now be stored as the key.
  await updateAgentProfile(new QueryClient(), "mine", llmProfileMirrored("new"));
  // Makes sure that a save took place, since without one the secret would be unchanged anyway.
  expect(await AgentProfilesService.getProfile("mine")).toMatchObject({
    profile: { llm_profile_ref: "new" },
  });
  expect(await readSecret()).toBe(secret);
});
