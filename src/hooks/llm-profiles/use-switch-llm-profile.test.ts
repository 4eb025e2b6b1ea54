// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { act, waitFor } from "@testing-library/react";
import { beforeEach, expect, test } from "vitest";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import { getModelRouter } from "#/api/conversation-service/configure-conversation.ts";
import { openTestConversation } from "#/api/conversation-service/open-test-conversation.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useModelStore } from "#/stores/model-store.ts";
import { useSwitchLlmProfileAction } from "./use-switch-llm-profile.ts";

// The store is shared by the whole module, so entries of one test would otherwise show up in the
// next.
beforeEach(() => useModelStore.getState().clearAll());

async function openWithSecondModel() {
  const { id } = await openTestConversation();
  await ProfilesService.saveProfile("fast", { llm: { model: "a/b" }, include_secrets: true });
  // A client of its own lets isMutating count the switches of this test alone.
  const queryClient = new QueryClient();
  const { result } = renderTestHook(useSwitchLlmProfileAction, queryClient);
  async function switchTo(conversationId: string | null, name: string): Promise<void> {
    // switchAndLog returns nothing and a failure ends in a toast, so the end of a switch shows
    // only in the count of running mutations. This also lets a failing switch be awaited without a
    // throw.
    act(() => result.current.switchAndLog(conversationId, name));
    await waitFor(() => expect(queryClient.isMutating()).toBe(0));
  }
  return { id, switchTo };
}

test("a conversation notes the switches that succeed, and leaves the next one as it was", async () => {
  const { id, switchTo } = await openWithSecondModel();
  await switchTo(id, "fast");
  // No profile of this name was saved, so the switch fails.
  await switchTo(id, "gone");

  const { entriesByConversation, activeProfileByConversation } = useModelStore.getState();
  // The array must match in length too, so an entry for the failed switch would break this.
  expect(entriesByConversation[id]).toMatchObject([{ switchedTo: "fast", initiator: "user" }]);
  expect(activeProfileByConversation[id]).toBe("fast");
  expect((await getModelRouter(id)).selection.manual_route_name).toBe("fast");
  // A switch inside a conversation goes to that conversation's router and must not activate the
  // profile for the backend.
  expect((await ProfilesService.listProfiles()).active_profile).toBeNull();
});

test("without a conversation, the agent of the next one gets the model", async () => {
  const { switchTo } = await openWithSecondModel();
  // With null, the switch activates the profile and then mirrors it into the default agent.
  await switchTo(null, "fast");
  expect((await ProfilesService.listProfiles()).active_profile).toBe("fast");
  const { profiles } = await AgentProfilesService.listProfiles();
  // The agent has to be checked as well, because the next conversation takes its model from there.
  expect(profiles.find(({ name }) => name === "default")?.llm_profile_ref).toBe("fast");
});
