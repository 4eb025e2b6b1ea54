/*
 * Finds the agent's calls for child conversations that are still open, and launches them from this
 * page. Once the connection is ready and the agent's status allows for waiting, it looks for the
 * user's last message among the loaded events; if it isn't there, older pages are read first. The
 * calls are then searched for in both together. Leaving the conversation during that read prevents
 * the launches that would follow it.
 */
import { useQueryClient } from "@tanstack/react-query";
import type { ConversationEvent } from "@velquin/agent-server-client";
import { useEffect } from "react";
import { EventService } from "#/api/event-service.ts";
import { CHILD_CONVERSATION_RESULT_PREFIX } from "#/constants/child-conversation.ts";
import { findOpenCalls, isOwnMessage } from "#/hooks/client-tools/find-open-calls.ts";
import { handleLaunchChildConversation } from "#/hooks/client-tools/handle-launch-child-conversation.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { useExecutionStatusStore } from "#/stores/execution-status-store.ts";
import { isLaunchChildConversationAction } from "#/utils/conversations/event-guards.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { uniqueById } from "#/utils/data/unique-by-id.ts";

/** An agent that was stopped, or has failed, waits for the user. */
const MAY_WAIT_FOR_CHILD: ReadonlySet<unknown> = new Set([
  "running",
  "finished",
  "waiting_for_confirmation",
]);

type FollowedConversation = {
  conversationId: string | null;
  conversationUrl: string | null;
  sessionApiKey: string | null;
};

/** What has happened before the loaded events, back to the user's last message. */
async function readUnloaded(
  { conversationId, conversationUrl, sessionApiKey }: FollowedConversation,
  firstPageId: string,
): Promise<ConversationEvent[]> {
  const newestFirst: ConversationEvent[] = [];
  let pageId: string | null = firstPageId;
  while (pageId) {
    const page = await EventService.searchEvents(
      conversationId ?? "",
      conversationUrl,
      sessionApiKey,
      { pageId, sortOrder: "TIMESTAMP_DESC", excludeFullState: true },
    );
    newestFirst.push(...page.items);
    // The page with the user's message is kept whole, so the result may begin somewhat before that
    // message. Without such a message, reading goes on until there is no next page.
    pageId = page.items.some(isOwnMessage) ? null : page.next_page_id;
  }
  return newestFirst.reverse();
}

/**
 * Starts the child conversations that the agent has asked for while no page followed it, or whose start
 * was broken off: it waits for the answer. Call it with a connection that has told all there is.
 */
export function useLostLaunches(conversation: FollowedConversation, isReady: boolean): void {
  const { conversationId, conversationUrl, sessionApiKey } = conversation;
  const queryClient = useQueryClient();
  // Selects a boolean, so that a change from `running` to `finished` doesn't run the effect again.
  const mayWait = useExecutionStatusStore(({ executionStatusByConversation }) =>
    MAY_WAIT_FOR_CHILD.has(getOwn(executionStatusByConversation, conversationId)),
  );
  useEffect(() => {
    if (!conversationId || !isReady || !mayWait) return;
    let hasLeft = false;
    async function launchLost(parentId: string): Promise<void> {
      const { events, historyPagination } = useEventStore.getState();
      // False when a message of the user's is loaded, and empty when there is no older page:
      // either way nothing is fetched.
      const pageId = events.findLastIndex(isOwnMessage) < 0 && historyPagination?.nextPageId;
      // Cached by parent and page, so that a later run of the effect can reuse what was read.
      const unloaded = pageId
        ? await queryClient.fetchQuery({
            queryKey: ["events-since-last-message", parentId, pageId],
            queryFn: () => readUnloaded({ conversationId, conversationUrl, sessionApiKey }, pageId),
            staleTime: Infinity,
            meta: { disableToast: true },
          })
        : [];
      if (hasLeft) return;
      // The store is read anew, because more events, answers among them, may have come during the
      // fetch. An event found in both lists counts once.
      const known = uniqueById([...unloaded, ...useEventStore.getState().events]);
      const calls = findOpenCalls(known, {
        isCall: isLaunchChildConversationAction,
        answerPrefix: CHILD_CONVERSATION_RESULT_PREFIX,
      });
      for (const { action, tool_call_id: toolCallId } of calls) {
        void handleLaunchChildConversation(action, { parentId, toolCallId, queryClient });
      }
    }
    // A failed read launches nothing; the search is made again when the effect next runs.
    launchLost(conversationId).catch((error: unknown) =>
      console.warn("The history could not be searched for child conversations:", error),
    );
    return () => {
      hasLeft = true;
    };
  }, [conversationId, conversationUrl, sessionApiKey, isReady, mayWait, queryClient]);
}
