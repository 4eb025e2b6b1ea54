/*
 * Reads the active backend's conversations page by page and asks for them again on a timer. On a
 * refresh the query library calls the page reader once for each page, with one signal: the first
 * call renews the known pages and files them under that signal, and the later calls take theirs
 * from there. From time to time such a refresh is a thorough one. Conversations that are being
 * deleted are left out only of what the hook gives, while the cached pages keep them until they
 * are changed elsewhere.
 */
import {
  type InfiniteData,
  type QueryClient,
  type QueryFunctionContext,
  type QueryKey,
  useInfiniteQuery,
} from "@tanstack/react-query";
import { useCallback } from "react";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { type ActiveBackend, isNoBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useIsAuthed } from "#/hooks/settings/use-is-authed.ts";
import { type ConversationPage, refreshConversationPages } from "./refresh-conversation-pages.ts";
import { useIdsBeingDeleted } from "./use-delete-conversation.ts";

/**
 * Null is the first page when it is asked for, and the end of the list when it comes as the next
 * one.
 */
type PageId = string | null;

const REFRESH_INTERVAL_MS = 30_000;
/** Every second refresh, however many a busy agent asks for in between. */
const THOROUGH_REFRESH_INTERVAL_MS = 45_000;

/**
 * Held by the query object itself: when the cache drops the query, its time goes with it, and a
 * new query begins without one.
 */
const thoroughlyRefreshedAt = new WeakMap<object, number>();

/**
 * A yes is also written down, so this may be asked only once for each refresh. A query without a
 * time counts from 0 and is due at once. After a thorough refresh at 0 s, the timer's next one at
 * 30 s isn't due, and the one at 60 s is.
 */
function isThoroughRefreshDue(client: QueryClient, queryKey: QueryKey): boolean {
  const query = client.getQueryCache().find({ queryKey });
  const now = Date.now();
  if (!query || now - (thoroughlyRefreshedAt.get(query) ?? 0) < THOROUGH_REFRESH_INTERVAL_MS) {
    return false;
  }
  thoroughlyRefreshedAt.set(query, now);
  return true;
}

/**
 * The query asks for each of its pages again, one after the other, whenever it is refreshed. The first
 * one brings all of them up to date, and the others are taken from there. All belong to one signal.
 */
const refreshes = new WeakMap<AbortSignal, ReadonlyMap<PageId, ConversationPage>>();

function createPageReader(active: ActiveBackend, pageSize: number) {
  const service = connect(active, AgentServerConversationService);
  return async ({
    pageParam,
    signal,
    client,
    queryKey,
  }: QueryFunctionContext<QueryKey, PageId>): Promise<ConversationPage> => {
    const refreshed = refreshes.get(signal)?.get(pageParam);
    if (refreshed) return refreshed;
    const known = client.getQueryData<InfiniteData<ConversationPage>>(queryKey);
    // The first load ends here, as nothing is known yet, and so does the fetch of a further page,
    // which has an id. Only a refresh of the first page goes on.
    if (pageParam !== null || !known) return service.searchConversations(pageSize, pageParam);

    const pages = await refreshConversationPages(known.pages, {
      readPage(limit, pageId) {
        // Stops a refresh that was cancelled between two requests.
        signal.throwIfAborted();
        return service.searchConversations(limit, pageId);
      },
      pageSize,
      isThorough: isThoroughRefreshDue(client, queryKey),
    });
    // Each page is filed under the id that leads to it. Three pages whose next ids are "a", "b"
    // and null give the ids null, "a", "b" and null: the last one has no page and isn't used.
    const pageIds = [null, ...pages.map(({ next_page_id }) => next_page_id)];
    refreshes.set(signal, new Map(pages.map((page, index) => [pageIds[index] ?? null, page])));
    return pages[0] ?? { items: [], next_page_id: null };
  };
}

/** No page follows one that leads back to where one has been: there would be no end. */
const getNextPageId = (
  { next_page_id }: ConversationPage,
  _pages: ConversationPage[],
  _pageId: PageId,
  pageIds: PageId[],
): PageId => (pageIds.includes(next_page_id) ? null : next_page_id);

/**
 * A page stays even when nothing is left in it, so the pages still match their `pageParams`.
 */
function leaveOut(
  list: InfiniteData<ConversationPage, PageId>,
  ids: readonly string[],
): InfiniteData<ConversationPage, PageId> {
  // The same object goes back, so whoever compares by identity sees no change.
  if (ids.length === 0) return list;
  const pages = list.pages.map((page) => ({
    ...page,
    items: page.items.filter(({ id }) => !ids.includes(id)),
  }));
  return { ...list, pages };
}

/** The conversations of the active backend, the last changed ones first. */
export function usePaginatedConversations(pageSize = 20) {
  const active = useActiveBackend();
  // Where a backend offers accounts, nothing is read until an organisation is chosen.
  const { backend, orgId } = active;
  const { currentPath } = useNavigation();
  const { data: isAuthed } = useIsAuthed();
  const deletedIds = useIdsBeingDeleted();
  // Matches "/automations" and "/automations/x", but not "/automations-x". The timer rests there.
  const isOnAutomations = /^\/automations(\/|$)/.test(currentPath);
  return useInfiniteQuery({
    queryKey: CONVERSATION_QUERY_KEYS.paginated(pageSize, backend.id, orgId),
    queryFn: createPageReader(active, pageSize),
    initialPageParam: null as PageId,
    getNextPageParam: getNextPageId,
    select: useCallback(
      (list: InfiniteData<ConversationPage, PageId>) => leaveOut(list, deletedIds),
      [deletedIds],
    ),
    enabled:
      isAuthed === true &&
      !isNoBackend(backend) &&
      (!offers(backend, "accounts") || orgId !== null),
    refetchInterval: isOnAutomations ? false : REFRESH_INTERVAL_MS,
    meta: { backendId: backend.id },
  });
}
