// @vitest-environment jsdom
import { AgentProfilesClient, ProfilesClient } from "@velquin/agent-server-client";
import { act } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { openTestRelay } from "#/api/open-test-relay.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useActivateLlmProfile } from "./use-activate-llm-profile.ts";
import { takeAgentProfileTurn } from "#/hooks/agent-profiles/update-agent-profiles.ts";
import { useLlmConfigured } from "./use-llm-configured.ts";
import { useAutoActivateLlmProfile } from "./use-auto-activate-llm-profile.ts";

/**
 * Opens a server of its own for each call, with two LLM profiles and no choice made between them
 * yet.
 */
async function openServerWithProfiles() {
  const { backend, setFaults } = await openTestAgentServer();
  const llmProfiles = new ProfilesClient(backend);
  const agentProfiles = new AgentProfilesClient(backend);
  await agentProfiles.listAgentProfiles();
  // Both have the same model, so only the key tells them apart. The one without a key is saved
  // first, so picking simply the first saved would show.
  for (const [name, api_key] of [
    ["free", null],
    ["paid", "key"],
  ] as const) {
    await llmProfiles.saveProfile(name, { llm: { model: "m", api_key }, include_secrets: true });
  }
  return {
    backend,
    setFaults,
    // Asks the server directly, past the hooks' caches and any relay. Gives the active LLM profile
    // and the one that the default agent names, or false when that agent's kind has no such field.
    readChoice: async () => {
      const { active_profile } = await llmProfiles.listProfiles();
      const { profile } = await agentProfiles.getAgentProfile("default");
      return [active_profile, "llm_profile_ref" in profile && profile.llm_profile_ref];
    },
  };
}

test("an agent server gets the LLM profile that has a key, and its default agent follows", async () => {
  const { backend, readChoice } = await openServerWithProfiles();
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  const { result } = renderTestHook(() => {
    useAutoActivateLlmProfile();
    return useLlmConfigured();
  });
  // Nothing is known on the first render, which must look like loading and not like a missing
  // configuration.
  expect(result.current).toEqual({ isConfigured: false, isLoading: true });
  // Polled, because the agent profile is updated after the activation without anyone waiting for
  // it.
  await vi.waitFor(async () => expect(await readChoice()).toEqual(["paid", "paid"]));
  await vi.waitFor(() => expect(result.current).toEqual({ isConfigured: true, isLoading: false }));
});

test("a refused activation is not tried again", async () => {
  const { backend, setFaults } = await openServerWithProfiles();
  // Lasts for the whole test, so a second try would fail as well and be counted.
  await setFaults({ method: "POST", path: "/api/profiles/paid/activate", status: 500 });
  const relay = await openTestRelay(backend);
  setRegisteredBackends(() => [relay.backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  const { rerender } = renderTestHook(useAutoActivateLlmProfile);
  const countActivations = () =>
    relay.received.filter(({ line }) => line.endsWith("/activate")).length;
  await vi.waitFor(() => expect(countActivations()).toBe(1));
  // Nothing signals that no retry will come, so it gets some time to show itself. The rerender
  // then gives the hook another occasion.
  await new Promise((resolve) => setTimeout(resolve, 100));
  rerender();
  expect(countActivations()).toBe(1);
});

test("a user who leaves during an activation finds the next server's agent as it was", async () => {
  const first = await openServerWithProfiles();
  const second = await openServerWithProfiles();
  // Switches to the second server as soon as a request arrives. The hook below sends none before
  // the activation, so the user leaves while that is under way.
  const relay = await openTestRelay(first.backend, () =>
    setActiveBackendSelection({ backendId: "second", orgId: null }),
  );
  // The second server gets an id of its own, by which it can be selected.
  setRegisteredBackends(() => [relay.backend, { ...second.backend, id: "second" }]);
  setActiveBackendSelection({ backendId: first.backend.id, orgId: null });
  const { result } = renderTestHook(useActivateLlmProfile);
  await act(() => result.current.mutateAsync("free"));
  // The mutation doesn't wait for the update of the agent profile. An empty turn lets one that is
  // already queued finish before the servers are read.
  await takeAgentProfileTurn(async () => {});
  // The activation itself went through, but the agent still names "default": its update is dropped
  // once the user has left. The second server has neither an active profile nor a changed agent.
  expect(await first.readChoice()).toEqual(["free", "default"]);
  expect(await second.readChoice()).toEqual([null, "default"]);
});
