import { useQuery } from "@tanstack/react-query";
import { useEffect, useLayoutEffect, useMemo } from "react";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { getCorruptHistoryError } from "#/api/event-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { runHistoryEffects } from "#/hooks/conversation-effects/run-history-effects.ts";
import {
  conversationHistoryQuery,
  type HistoryPage,
  persistedConversationHistoryQuery,
} from "#/hooks/conversations/conversation-history-query.ts";
import { useUserConversation } from "#/hooks/conversations/use-user-conversation.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { openConversation } from "#/stores/open-conversation.ts";

/** The newest page of a conversation's events. */
function useConversationHistory(conversationId: string | null) {
  const active = useActiveBackend();
  const { data: record } = useUserConversation(conversationId);
  return useQuery(conversationHistoryQuery(conversationId, record, active));
}

/** The same as a cloud keeps it, which is there while the conversation's own server is not. */
function usePersistedConversationHistory(conversationId: string | null, enabled = true) {
  const active = useActiveBackend();
  const { data: record } = useUserConversation(conversationId);
  const isInCloud = offers(active.backend, "sandboxes") && Boolean(active.orgId);
  return useQuery({
    ...persistedConversationHistoryQuery(conversationId, active),
    enabled: enabled && isInCloud && Boolean(conversationId && record),
  });
}

/** A cloud keeps events that the conversation's own server may not have any more. */
function joinHistories(
  persisted: HistoryPage | undefined,
  newest: HistoryPage | undefined,
): HistoryPage | null {
  if (!persisted || !newest) return newest ?? persisted ?? null;
  return { ...newest, events: [...persisted.events, ...newest.events] };
}

/** Brings what is known without the stream to the screen, first of all. */
export function useStoredHistory(conversationId: string | null, scope: string) {
  const newest = useConversationHistory(conversationId);
  const persisted = usePersistedConversationHistory(conversationId);
  const history = useMemo(
    () => joinHistories(persisted.data, newest.data),
    [persisted.data, newest.data],
  );

  // Before the first paint, which would otherwise show the events of the last conversation.
  useLayoutEffect(() => openConversation(conversationId, scope), [conversationId, scope]);
  useLayoutEffect(() => {
    if (!history) return;
    const { events, nextPageId, hasMore } = history;
    useEventStore.getState().addEvents(events, { nextPageId, hasMore });
    if (conversationId) runHistoryEffects(conversationId, history);
  }, [history, conversationId]);

  const corruption = getCorruptHistoryError(newest.error);
  useEffect(() => {
    if (corruption) useErrorMessageStore.getState().setErrorMessage(corruption, "conversation");
  }, [corruption]);

  return {
    history,
    isPending: newest.isPending,
    isLoading: Boolean(conversationId) && newest.isPending && !persisted.data,
  };
}
