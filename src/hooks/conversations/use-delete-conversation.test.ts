// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { act, waitFor } from "@testing-library/react";
import { expect, test } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { deleteConversations, useDeleteConversation } from "./use-delete-conversation.ts";

test("a deleted conversation leaves the list at once, and comes back when it is still there", async () => {
  const { backend, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  await setFaults({ method: "DELETE", path: "/api/conversations/a", status: 500, delay_ms: 50 });
  const queryClient = new QueryClient();
  const queryKey = CONVERSATION_QUERY_KEYS.paginated(20, backend.id, null);
  const list = { pages: [{ items: [{ id: "a" }, { id: "b" }] }], pageParams: [null] };
  queryClient.setQueryData(queryKey, list);
  const { result } = renderTestHook(useDeleteConversation, queryClient);

  act(() => result.current.mutate({ conversationId: "a", broken: true }));
  await waitFor(() =>
    expect(queryClient.getQueryData(queryKey)).toEqual({
      ...list,
      pages: [{ items: [{ id: "b" }] }],
    }),
  );
  await waitFor(() => expect(result.current.isError).toBe(true));
  expect(queryClient.getQueryData(queryKey)).toEqual(list);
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
