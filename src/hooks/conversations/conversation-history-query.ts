/*
 * Builds the options of two queries that read the newest page of a conversation's events. The
 * first asks for the number of events, then for the page, and joins both into a HistoryPage that
 * says where the live stream takes over; the second reads the page alone and leaves that place
 * null. Both keep the key of the backend scope they were built for and compare it with the current
 * one before and after their requests, ending through cancelRead once it differs.
 */
import { type QueryFunctionContext, queryOptions } from "@tanstack/react-query";
import type { ConversationEvent, Page } from "@velquin/agent-server-client";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { EventService, getCorruptHistoryError } from "#/api/event-service.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { cancelRead } from "./conversation-record-query.ts";

const PAGE_SIZE = 50;
const KEPT_MS = 30 * 60_000;

export type HistoryPage = {
  /** The oldest first. */
  events: ConversationEvent[];
  /**
   * Can be true while nextPageId is null: a page of 50 events without a cursor still counts as a
   * sign of more.
   */
  hasMore: boolean;
  nextPageId: string | null;
  /** Where the live stream goes on; null when nobody could tell. */
  afterSeq: number | null;
};

const NEWEST_PAGE = {
  limit: PAGE_SIZE,
  sortOrder: "TIMESTAMP_DESC",
  strictPagination: true,
  excludeFullState: true,
} as const;

const SHARED_OPTIONS = {
  gcTime: KEPT_MS,
  refetchOnWindowFocus: false,
  refetchOnReconnect: false,
  meta: { disableToast: true },
};

function toHistoryPage(
  { items, next_page_id }: Page<ConversationEvent>,
  afterSeq: number | null,
): HistoryPage {
  if (!Array.isArray(items)) {
    throw new Error("Invalid conversation history response: expected page.items to be an array.");
  }
  // The events were asked for newest first; toReversed makes a new array in the order HistoryPage
  // promises and leaves the answer as it was.
  return {
    events: items.toReversed(),
    hasMore: next_page_id !== null || items.length >= PAGE_SIZE,
    nextPageId: next_page_id,
    afterSeq,
  };
}

/** Stops a read whose answer would belong to another backend by now. */
async function assertScope(
  scope: string,
  context: Pick<QueryFunctionContext, "client" | "queryKey">,
): Promise<void> {
  // cancelRead always throws, so nothing after an awaited assertScope runs once the scope differs.
  if (getBackendScopeKey() !== scope) await cancelRead(context);
}

type RunningConversation = Pick<
  AppConversation,
  "conversation_url" | "session_api_key" | "sandbox_status"
>;

/** The newest page, with the place in the live stream where it ends. */
export function conversationHistoryQuery(
  conversationId: string | null,
  record: RunningConversation | null | undefined,
  active: ActiveBackend,
) {
  const scope = getBackendScopeKey(active);
  const hasSandbox = offers(active.backend, "sandboxes");
  const { conversation_url = null, session_api_key = null, sandbox_status } = record ?? {};
  const isDown = hasSandbox && ["PAUSED", "MISSING", "ERROR"].includes(sandbox_status ?? "");

  // Null means that the place is unknown, not that there are no events; an empty conversation
  // gives 0.
  async function countEvents(id: string): Promise<number | null> {
    if (!conversation_url || isDown) return null;
    try {
      return await EventService.getEventCount(id, conversation_url, session_api_key);
    } catch (error) {
      // A corrupt history ends the read only where the backend offers no sandboxes. Any other
      // failure costs just the place, not the page.
      if (!hasSandbox && getCorruptHistoryError(error)) throw error;
      return null;
    }
  }

  // Address, session key, scope and sandbox state are part of the key, so a change in one of them
  // leads to a separate cache entry and not to a page read under other conditions.
  return queryOptions({
    ...SHARED_OPTIONS,
    queryKey: [
      ...CONVERSATION_QUERY_KEYS.history(conversationId),
      conversation_url,
      session_api_key,
      scope,
      isDown,
      hasSandbox,
    ],
    enabled: Boolean(conversationId && record),
    async queryFn(context): Promise<HistoryPage> {
      if (!conversationId) return { events: [], hasMore: false, nextPageId: null, afterSeq: null };
      await assertScope(scope, context);
      // The count has to come before the page. If it says 10 and two events arrive before the
      // search, the page holds them and the stream, going on after 9, brings them again. The other
      // way round they would be in neither.
      const count = await countEvents(conversationId);
      context.signal.throwIfAborted();
      await assertScope(scope, context);
      const page = await EventService.searchEvents(
        conversationId,
        conversation_url,
        session_api_key,
        NEWEST_PAGE,
      );
      await assertScope(scope, context);
      // A cloud may write its history behind the stream, which then brings the last events again.
      const overlap = hasSandbox ? PAGE_SIZE : 0;
      // For a cloud with 120 events this gives 120 - 1 - 50 = 69, so the last 50 are streamed
      // again. With 30 events it would be -21, which is raised to -1, the place before the first
      // event.
      return toHistoryPage(page, count === null ? null : Math.max(-1, count - 1 - overlap));
    },
    staleTime: hasSandbox ? 1000 : 0,
    refetchOnMount: hasSandbox ? true : "always",
    // failures is 0 at the first failure, so there is one more attempt, and none for a corrupt
    // history.
    retry: (failures, error) => failures < 1 && !getCorruptHistoryError(error),
  });
}

/** What a cloud has stored itself, also while the conversation's sandbox sleeps or moves. */
export function persistedConversationHistoryQuery(
  conversationId: string | null,
  active: ActiveBackend,
) {
  const { backend, orgId } = active;
  const scope = getBackendScopeKey(active);
  return queryOptions({
    ...SHARED_OPTIONS,
    queryKey: [
      "persisted-conversation-history",
      backend.id,
      backend.host,
      backend.connectionRevision ?? 0,
      orgId,
      conversationId,
    ],
    async queryFn(context): Promise<HistoryPage> {
      await assertScope(scope, context);
      const page = await EventService.searchEvents(conversationId ?? "", null, null, NEWEST_PAGE);
      await assertScope(scope, context);
      return toHistoryPage(page, null);
    },
    staleTime: 1000,
    retry: 1,
  });
}
