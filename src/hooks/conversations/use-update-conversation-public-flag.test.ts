// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { act, waitFor } from "@testing-library/react";
import { expect, test } from "vitest";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useUpdateConversationPublicFlag } from "./use-update-conversation-public-flag.ts";

// The record is put into the cache by hand and no query reads it, so each change seen comes from
// the mutation.
test("a conversation shows as shared at once, and as private again when the cloud refuses", async () => {
  const { backend, planAnswer, getRequests } = await openTestCloud();
  const queryClient = new QueryClient();
  const queryKey = CONVERSATION_QUERY_KEYS.detail("a", backend.id, null);
  queryClient.setQueryData(queryKey, { id: "a", public: false });
  const { result } = renderTestHook(useUpdateConversationPublicFlag, queryClient);
  // Collects the values of the flag without repeats, since the cache also reports events that
  // leave it as it was.
  const seen: unknown[] = [];
  queryClient.getQueryCache().subscribe(({ query }) => {
    const { public: isPublic } = query.state.data as { public: boolean };
    if (isPublic !== seen.at(-1)) seen.push(isPublic);
  });

  // The refusal is planned before the mutation starts, so that the request can't meet another
  // answer.
  await planAnswer("PATCH", "/api/v1/app-conversations/a", 403, {});
  act(() => result.current.mutate({ conversationId: "a", isPublic: true }));
  await waitFor(() => expect(result.current.isError).toBe(true));
  // The last two are compared, as an early event may have noted the initial false first.
  expect(seen.slice(-2)).toEqual([true, false]);
  const change = (await getRequests()).find(({ method }) => method === "PATCH");
  expect(change?.body).toEqual({ public: true });
});
