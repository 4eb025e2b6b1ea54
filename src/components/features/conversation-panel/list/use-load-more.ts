import { useEffect, useState } from "react";
import type { ConversationPage } from "#/hooks/conversations/refresh-conversation-pages.ts";
import type { usePaginatedConversations } from "#/hooks/conversations/use-paginated-conversations.ts";

/** Further pages may only fill folders that are there. So many are tried for a new one. */
export const MAX_PAGES_FOR_FOLDER = 3;

/** A server may lead for ever on to nothing new. */
function bringsNothing(pages: readonly ConversationPage[]): boolean {
  const knownIds = new Set(pages.slice(0, -1).flatMap(({ items }) => items.map(({ id }) => id)));
  return (pages.at(-1)?.items ?? []).every(({ id }) => knownIds.has(id));
}

/**
 * One press loads on until something new is to be seen: what a page brings may all be filtered out, or
 * stand in folders that are there already.
 */
export function useLoadMore(
  {
    data,
    hasNextPage,
    isFetching,
    fetchNextPage,
  }: Pick<
    ReturnType<typeof usePaginatedConversations>,
    "data" | "hasNextPage" | "isFetching" | "fetchNextPage"
  >,
  { entryCount, isGrouped }: { entryCount: number; isGrouped: boolean },
) {
  const pageCount = data?.pages.length ?? 0;
  const [baseline, setBaseline] = useState<{ entryCount: number; pageCount: number } | null>(null);
  const isDone =
    baseline !== null &&
    (!hasNextPage ||
      entryCount > baseline.entryCount ||
      (pageCount > baseline.pageCount && bringsNothing(data?.pages ?? [])) ||
      (isGrouped && pageCount >= baseline.pageCount + MAX_PAGES_FOR_FOLDER));
  if (isDone) setBaseline(null);

  const isWaiting = baseline !== null && !isDone && !isFetching;
  useEffect(() => {
    if (!isWaiting) return;
    // A server that fails is asked again when the user wants it.
    void fetchNextPage().then(({ isError }) => {
      if (isError) setBaseline(null);
    });
  }, [isWaiting, pageCount, fetchNextPage]);

  return {
    isLoadingMore: baseline !== null,
    loadMore: () => setBaseline({ entryCount, pageCount }),
  };
}
