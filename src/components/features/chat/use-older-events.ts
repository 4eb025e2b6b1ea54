/*
 * Pages backwards through a conversation's history and puts each page in front of the events in
 * the shared store. `loadOlder` continues from the stored page id, or else from the oldest event's
 * timestamp. A token object in `request` marks the load under way: it bars a second one, and a
 * load that has lost its token, or whose store has moved to another conversation, adds nothing.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { EventService } from "#/api/event-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useUserConversation } from "#/hooks/conversations/use-user-conversation.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { seedModelSwitchesFromHistory } from "#/stores/model-switches.ts";
import { isTaskConversationId } from "#/utils/conversations/conversation-local-storage.ts";

const PAGE_SIZE = 50;

/**
 * Loads what happened before the events that the chat shows, one page at a time. `prepend` carries
 * out what adds them.
 */
export function useOlderEvents(
  conversationId: string | null,
  prepend: (addEvents: () => void) => void,
) {
  const scope = getBackendScopeKey(useActiveBackend());
  const { data: record } = useUserConversation(conversationId);
  const [isLoading, setIsLoading] = useState(false);
  /** A request that is no longer this one has lost its place to add events. */
  const request = useRef<object | null>(null);

  useEffect(
    () => () => {
      // The request itself runs on, but without its token its answer is dropped, and a load for
      // the new conversation or backend can start at once.
      request.current = null;
      setIsLoading(false);
    },
    [conversationId, scope],
  );

  const isTask = conversationId !== null && isTaskConversationId(conversationId);
  // Until the store knows its pagination, more is assumed to exist.
  const hasMore = useEventStore(({ historyPagination }) => historyPagination?.hasMore ?? true);
  const canLoad = hasMore && !isTask;

  const loadOlder = useCallback(async (): Promise<void> => {
    if (!conversationId || !canLoad || !record || request.current) return;
    const start = useEventStore.getState();
    const oldest = start.events.at(0);
    // A store that has no scope recorded is taken to belong to the current one.
    const isLoaded =
      start.loadedConversationId === conversationId &&
      (start.loadedConversationScope ?? scope) === scope;
    if (!isLoaded || !oldest) return;

    const pageId = start.historyPagination?.nextPageId;
    // With neither a page id nor a timestamp there is no point to continue from, so the history is
    // marked as complete instead of being asked for again.
    if (!pageId && !oldest.timestamp) {
      start.addEvents([], { nextPageId: null, hasMore: false, prepend: true });
      return;
    }

    const own = {};
    request.current = own;
    setIsLoading(true);
    // On success this runs twice, inside `prepend` and again in `finally`. The token check keeps
    // the second run from ending a newer load that began in between.
    const end = () => {
      if (request.current !== own) return;
      request.current = null;
      setIsLoading(false);
    };
    const isCurrent = () => {
      const store = useEventStore.getState();
      return (
        request.current === own &&
        store.loadedConversationId === start.loadedConversationId &&
        store.loadedConversationScope === start.loadedConversationScope
      );
    };
    try {
      const page = await EventService.searchEvents(
        conversationId,
        record.conversation_url,
        record.session_api_key,
        {
          limit: PAGE_SIZE,
          sortOrder: "TIMESTAMP_DESC",
          excludeFullState: true,
          ...(pageId ? { pageId } : { timestampLt: oldest.timestamp }),
        },
      );
      const store = useEventStore.getState();
      // A history that was read anew meanwhile has pages of its own.
      if (!isCurrent() || store.historyPagination !== start.historyPagination) return;
      if (!Array.isArray(page.items)) {
        throw new Error("Invalid older-events response: expected page.items to be an array.");
      }
      // A missing id becomes null, which also sets `hasMore` to false and ends the paging.
      const nextPageId = page.next_page_id ?? null;
      prepend(() => {
        // When these don't fill the view, the next page is asked for at once.
        end();
        // The page arrives newest first, so events at 30, 20, 10 are turned into 10, 20, 30 before
        // they go in front.
        store.addEvents(page.items.toReversed(), {
          nextPageId,
          hasMore: nextPageId !== null,
          prepend: true,
        });
      });
      if (page.items.length > 0) {
        // The store is read again because `store` is a snapshot from before these events were
        // added.
        seedModelSwitchesFromHistory(conversationId, useEventStore.getState().uiEvents);
      }
    } catch (error) {
      // A request that fails after losing its place ends quietly, so no error is reported for a
      // conversation that is no longer loaded.
      if (isCurrent()) throw error;
    } finally {
      end();
    }
  }, [conversationId, canLoad, record, scope, prepend]);

  return { isLoading, hasMore: canLoad, loadOlder };
}
