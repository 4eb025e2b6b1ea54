// @vitest-environment jsdom
import { act, waitFor } from "@testing-library/react";
import { ConversationClient } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import { createConversation } from "#/api/conversation-service/create-conversation.ts";
import { openTestConversation } from "#/api/conversation-service/open-test-conversation.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { usePaginatedConversations } from "./use-paginated-conversations.ts";

test("a refresh of several pages is one request, and shows what is new and what is gone", async () => {
  const { id: first, backend, received } = await openTestConversation();
  const { active_agent_profile_id } = await AgentProfilesService.listProfiles();
  const create = async () =>
    (await createConversation({ agentProfileId: active_agent_profile_id ?? "" })).id;
  const ids = [first];
  // Each new one goes to the front, so `ids` has the order in which the list is expected to show
  // them: the newest first.
  for (let count = 1; count < 5; count++) ids.unshift(await create());

  // Five conversations in pages of two make pages of 2, 2 and 1. The loop below therefore has two
  // more to fetch, and none follows the third.
  const { result } = renderTestHook(() => usePaginatedConversations(2));
  const list = () => result.current.data?.pages.map(({ items }) => items.map(({ id }) => id));
  await waitFor(() => expect(list()).toHaveLength(1));
  for (let page = 2; page <= 3; page++) {
    await act(() => result.current.fetchNextPage());
    await waitFor(() => expect(list()).toHaveLength(page));
  }
  expect(list()?.flat()).toEqual(ids);
  expect(result.current.hasNextPage).toBe(false);

  /** The requests that it takes. */
  async function refresh(): Promise<number> {
    // `received` grows with the requests, so its length before and after gives their number.
    const before = received.length;
    await act(() => result.current.refetch());
    return received.length - before;
  }
  // The first one looks at everything, and so finds what somebody else has deleted.
  await new ConversationClient({ host: backend.host, apiKey: backend.apiKey }).deleteConversation(
    ids.pop() ?? "",
  );
  // `ids.pop()` has taken the oldest from the expected ids, too. Three pages are loaded, but one
  // request has to do for all of them.
  expect(await refresh()).toBe(1);
  await waitFor(() => expect(list()?.flat()).toEqual(ids));
  ids.unshift(await create());
  // This refresh comes within 45 seconds of the one before, so it isn't a thorough one. It must
  // find the new conversation all the same.
  expect(await refresh()).toBe(1);
  await waitFor(() => expect(list()?.flat()).toEqual(ids));
});
