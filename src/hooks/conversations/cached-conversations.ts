/*
 * Reads and changes conversations in the query cache without asking the server. A conversation can
 * be there several times, in its own records and in the pages of several lists, so a change is
 * applied to each copy. The status and model setters go through the patch helper, which builds on
 * the general change function. Invalidation is the other way: it marks the data stale and lets the
 * queries fetch it again.
 */
import type { InfiniteData, QueryClient } from "@tanstack/react-query";
import { compactId, type ExecutionStatus } from "@velquin/agent-server-client";
import type { AppConversation } from "#/types/app-conversation.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";

type ConversationPage = { items: AppConversation[] };

/** Changes the items of every list that the page has. */
function changeListedConversations(
  queryClient: QueryClient,
  change: (items: AppConversation[]) => AppConversation[],
): void {
  // The key is a prefix, so lists with different filters all match. A list without data yet is
  // returned as it is and stays empty.
  queryClient.setQueriesData<InfiniteData<ConversationPage>>(
    { queryKey: CONVERSATION_QUERY_KEYS.lists },
    (lists) =>
      lists?.pages && {
        ...lists,
        pages: lists.pages.map((page) => ({ ...page, items: change(page.items) })),
      },
  );
}

export const removeCachedConversation = (queryClient: QueryClient, conversationId: string): void =>
  changeListedConversations(queryClient, (items) =>
    items.filter(({ id }) => id !== conversationId),
  );

/** The conversation as the page has read it, in its record or in a list, however its id is written. */
export function findCachedConversation(
  queryClient: QueryClient,
  conversationId: string,
): AppConversation | undefined {
  // One conversation can have several records, and a record may be null, so the first one that
  // holds something is taken. It wins over any list.
  const records = queryClient.getQueriesData<AppConversation | null>({
    queryKey: CONVERSATION_QUERY_KEYS.detailsOf(conversationId),
  });
  const lists = queryClient.getQueriesData<InfiniteData<ConversationPage>>({
    queryKey: CONVERSATION_QUERY_KEYS.lists,
  });
  const listed = lists.flatMap(([, list]) => list?.pages?.flatMap(({ items }) => items) ?? []);
  return (
    records.find(([, record]) => record)?.[1] ??
    listed.find(({ id }) => compactId(id) === compactId(conversationId))
  );
}

/** Changes the conversation wherever the page has it: in its record and in every list. */
export function changeCachedConversation(
  queryClient: QueryClient,
  conversationId: string,
  change: (conversation: AppConversation) => AppConversation,
): void {
  // A missing or null record is passed back unchanged, so the change function only gets real
  // conversations.
  queryClient.setQueriesData<AppConversation | null>(
    { queryKey: CONVERSATION_QUERY_KEYS.detailsOf(conversationId) },
    (record) => record && change(record),
  );
  changeListedConversations(queryClient, (items) =>
    items.map((item) => (item.id === conversationId ? change(item) : item)),
  );
}

/**
 * The patch is shallow: a patch with tags replaces the whole tags object, so a caller who wants to
 * keep the others must include them.
 */
export const patchCachedConversation = (
  queryClient: QueryClient,
  conversationId: string,
  patch: Partial<AppConversation>,
): void =>
  changeCachedConversation(queryClient, conversationId, (conversation) => ({
    ...conversation,
    ...patch,
  }));

export const setCachedExecutionStatus = (
  queryClient: QueryClient,
  conversationId: string,
  execution_status: ExecutionStatus,
): void => patchCachedConversation(queryClient, conversationId, { execution_status });

export const setCachedLlmModel = (
  queryClient: QueryClient,
  conversationId: string,
  llm_model: string,
): void => patchCachedConversation(queryClient, conversationId, { llm_model });

export async function invalidateConversationQueries(
  queryClient: QueryClient,
  conversationId: string,
): Promise<void> {
  const stale = [
    CONVERSATION_QUERY_KEYS.detailsOf(conversationId),
    CONVERSATION_QUERY_KEYS.lists,
    CONVERSATION_QUERY_KEYS.editorAddress,
  ];
  // Queries in use are fetched again at once, and the promise waits for them. The others are only
  // marked stale.
  await Promise.all(stale.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
}
