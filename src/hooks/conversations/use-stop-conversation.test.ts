// @vitest-environment jsdom
import { QueryClient, useQuery } from "@tanstack/react-query";
import { act, waitFor } from "@testing-library/react";
import { expect, test } from "vitest";
import { openTestConversation } from "#/api/conversation-service/open-test-conversation.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useStopConversation } from "./use-stop-conversation.ts";

// Both ways through the mutation are tried, because the cancelled list has to be read again after
// a refusal as well as after a success.
test.each(["a conversation", "an unknown conversation"])(
  "a list that was just loading when %s is stopped still comes",
  async (what) => {
    // The sleep keeps the agent busy, so there is a run to stop while the test goes on.
    const { id, backend } = await openTestConversation({ initialUserMsg: "run: sleep 20" });
    const isKnown = what === "a conversation";
    const queryClient = new QueryClient();
    const recordKey = CONVERSATION_QUERY_KEYS.detail(id, backend.id, null);
    // No hook here reads this record, so a change in it can come only from the mutation itself.
    queryClient.setQueryData(recordKey, { id, execution_status: "running" });
    const { result } = renderTestHook(
      () => ({
        stop: useStopConversation(),
        list: useQuery({
          queryKey: CONVERSATION_QUERY_KEYS.paginated(20, backend.id, null),
          queryFn: async () => ({
            pages: [await AgentServerConversationService.searchConversations()],
          }),
        }),
      }),
      queryClient,
    );

    // Follows the first render without a wait in between, so the list has no data yet when the
    // mutation cancels its first load.
    act(() => result.current.stop.mutate({ conversationId: isKnown ? id : "unknown" }));
    await waitFor(() => expect(result.current.stop.status).toBe(isKnown ? "success" : "error"));
    // A refused stop must leave both the cached record and the list at running; after a successful
    // one both say paused.
    const status = isKnown ? "paused" : "running";
    expect(queryClient.getQueryData(recordKey)).toMatchObject({ execution_status: status });
    await waitFor(() =>
      expect(result.current.list.data?.pages[0]?.items).toMatchObject([
        { id, execution_status: status },
      ]),
    );
  },
);
