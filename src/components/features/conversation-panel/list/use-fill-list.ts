import { useEffect } from "react";
import type { usePaginatedConversations } from "#/hooks/conversations/use-paginated-conversations.ts";

/** As many as a page has. */
const MIN_COUNT = 20;
const MAX_PAGES = 15;

/**
 * The conversations that an agent has started stand folded below its own. A page full of them would
 * leave nothing to see of all others.
 */
export function useFillList(
  {
    data,
    hasNextPage,
    isFetching,
    isError,
    fetchNextPage,
  }: Pick<
    ReturnType<typeof usePaginatedConversations>,
    "data" | "hasNextPage" | "isFetching" | "isError" | "fetchNextPage"
  >,
  unfoldedCount: number,
): void {
  const pageCount = data?.pages.length ?? 0;
  const isDue =
    hasNextPage && !isFetching && !isError && unfoldedCount < MIN_COUNT && pageCount < MAX_PAGES;
  useEffect(() => {
    if (isDue) void fetchNextPage();
  }, [isDue, pageCount, fetchNextPage]);
}
