// @vitest-environment jsdom
import { act, waitFor } from "@testing-library/react";
import { expect, test } from "vitest";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { createConversation } from "#/api/conversation-service/create-conversation.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { deleteConversations, useDeleteConversation } from "./use-delete-conversation.ts";
import { usePaginatedConversations } from "./use-paginated-conversations.ts";

test("a deleted conversation leaves the list at once, and only one that can't be deleted comes back", async () => {
  const { backend, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  await ProfilesService.saveProfile("default", {
    llm: { model: "rehearsal" },
    include_secrets: true,
  });
  const agentProfileId = (await AgentProfilesService.listProfiles()).active_agent_profile_id ?? "";
  const { id: stuck } = await createConversation({ agentProfileId });
  const { id: other } = await createConversation({ agentProfileId });
  const path = `/api/conversations/${stuck}`;
  await setFaults({ method: "DELETE", path, status: 500, delay_ms: 500 });
  const { result } = renderTestHook(() => ({
    list: usePaginatedConversations(),
    deletion: useDeleteConversation(),
    other: useDeleteConversation(),
  }));
  const ids = () =>
    result.current.list.data?.pages.flatMap(({ items }) => items.map(({ id }) => id));
  await waitFor(() => expect(ids()).toEqual([other, stuck]));

  act(() => result.current.deletion.mutate({ conversationId: stuck }));
  await waitFor(() => expect(ids()).toEqual([other]));
  await act(() => result.current.other.mutateAsync({ conversationId: other }));
  await act(() => result.current.list.refetch());
  expect(result.current.deletion.isPending).toBe(true);
  expect(ids()).toEqual([]);
  await waitFor(() => expect(result.current.deletion.isError).toBe(true));
  expect(ids()).toEqual([stuck]);
});

test("many are deleted ten at a time, whatever becomes of each", async () => {
  let runningCount = 0;
  const counts: number[] = [];
  const deletions = Array.from({ length: 25 }, (_, number) => ({ conversationId: `${number}` }));
  const progress: number[] = [];
  const deletedIds = await deleteConversations(
    deletions,
    (doneCount) => progress.push(doneCount),
    async ({ conversationId }) => {
      counts.push(++runningCount);
      await new Promise((resolve) => setTimeout(resolve));
      runningCount -= 1;
      if (conversationId.endsWith("1")) throw new Error("It stays.");
    },
  );
  expect(Math.max(...counts)).toBe(10);
  expect(deletedIds.size).toBe(22);
  expect(progress.at(-1)).toBe(25);
});
