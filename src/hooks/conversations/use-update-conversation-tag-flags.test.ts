// @vitest-environment jsdom
import { type InfiniteData, QueryClient } from "@tanstack/react-query";
import { act, waitFor } from "@testing-library/react";
import { expect, test } from "vitest";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { usePinnedConversationsStore } from "#/stores/pinned-conversations-store.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { useMigrateConversationFlags } from "./use-migrate-conversation-flags.ts";
import { useUpdateConversationTagFlags } from "./use-update-conversation-tag-flags.ts";

/**
 * Has the shape in which an infinite query keeps its data, with a single page.
 */
const listOf = (...items: unknown[]) =>
  ({ pages: [{ items }], pageParams: [null] }) as InfiniteData<{ items: AppConversation[] }>;

// The list is replaced between the pin and the refusal, to show that the undo works on the current
// tags and doesn't restore an old copy.
test("a pin shows at once, and a refusal takes back nothing else", async () => {
  const { backend, planAnswer } = await openTestCloud();
  const client = new QueryClient();
  const queryKey = CONVERSATION_QUERY_KEYS.paginated(20, backend.id, null);
  client.setQueryData(queryKey, listOf({ id: "a", tags: { own: "1" } }, { id: "b", tags: null }));
  const readTags = () => client.getQueryData<ReturnType<typeof listOf>>(queryKey)?.pages[0]?.items;
  const { result } = renderTestHook(useUpdateConversationTagFlags, client);

  // Subscribed before the mutation starts, since the pin may be in the cache for a short time
  // only.
  const shown = new Promise<void>((resolve) => {
    client.getQueryCache().subscribe(() => {
      if (readTags()?.[0]?.tags?.pinned) resolve();
    });
  });

  await planAnswer("PATCH", "/api/v1/app-conversations/a", 403, {});
  act(() => result.current.mutate({ conversationId: "a", changes: { pinned: true } }));
  await shown;
  // Stands for a fresh read: own is gone and theirs is new, while the pin is still there.
  client.setQueryData(queryKey, listOf({ id: "a", tags: { theirs: "1", pinned: "true" } }));
  await waitFor(() => expect(result.current.isError).toBe(true));
  // Just the pin is taken away. A restored copy would have brought own back and lost theirs.
  expect(readTags()?.[0]?.tags).toEqual({ theirs: "1" });
});

// Two pins are stored, but only a is among the loaded conversations.
test("older pins become tags, and go only when no page can hold their conversation", async () => {
  const { backend, planAnswer, getRequests } = await openTestCloud();
  const pins = () => usePinnedConversationsStore.getState().pinsByBackendId[backend.id];
  usePinnedConversationsStore.setState({ pinsByBackendId: { [backend.id]: ["a", "later"] } });
  await planAnswer("PATCH", "/api/v1/app-conversations/a", 200, { id: "a" });
  const conversations = [{ id: "a" }] as AppConversation[];
  // The hook's callback reads this variable at each render, so the new value counts from the next
  // rerender.
  let hasLastPage = false;
  const { rerender } = renderTestHook(() =>
    useMigrateConversationFlags(conversations, hasLastPage),
  );

  // While more pages may follow, later could still turn up on one of them, so its pin has to stay.
  await waitFor(() => expect(pins()).toEqual(["later"]));
  const changes = (await getRequests()).filter(({ method }) => method === "PATCH");
  expect(changes.map(({ body }) => body)).toEqual([{ tags: { pinned: "true" } }]);
  // With the last page loaded, later can't be found any more and its pin is dropped. No tag is
  // written for it before that.
  hasLastPage = true;
  rerender();
  expect(pins()).toEqual([]);
});
