/*
 * Fills the query cache with a conversation's record and then with its history from two queries.
 * The record has to come first, because one of the history queries is built from it. Nothing
 * happens for a backend without sandboxes or without a chosen organisation.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useCallback } from "react";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import {
  conversationHistoryQuery,
  persistedConversationHistoryQuery,
} from "./conversation-history-query.ts";
import { conversationRecordQuery, isFetchedConversationId } from "./conversation-record-query.ts";

/** Reads a cloud's conversation before the user opens it. */
export function usePrefetchConversation() {
  const queryClient = useQueryClient();
  const active = useActiveBackend();
  return useCallback(
    async (conversationId: string): Promise<void> => {
      // Compared anew at each call: the user may change to another backend while the record loads,
      // and the history is then no longer wanted.
      const isHere = () => getBackendScopeKey() === getBackendScopeKey(active);
      const hasHistory = offers(active.backend, "sandboxes") && active.orgId !== null;
      if (!hasHistory || !isHere() || !isFetchedConversationId(conversationId)) return;
      const record = conversationRecordQuery(conversationId, active);
      await queryClient.prefetchQuery(record);
      // `prefetchQuery` neither gives the data nor throws, so a failed read shows only by the
      // record's absence here.
      const conversation = queryClient.getQueryData(record.queryKey);
      if (!isHere() || !conversation) return;
      const history = conversationHistoryQuery(conversationId, conversation, active);
      // Both are read even if the cache has them already, as a `staleTime` of 0 makes cached data
      // stale at once.
      await Promise.all([
        queryClient.prefetchQuery({ ...history, staleTime: 0 }),
        queryClient.prefetchQuery({
          ...persistedConversationHistoryQuery(conversationId, active),
          staleTime: 0,
        }),
      ]);
    },
    [queryClient, active],
  );
}
