import { useEffect } from "react";
import type { usePaginatedConversations } from "#/hooks/conversations/use-paginated-conversations.ts";
import { MAX_PAGES_FOR_FOLDER } from "./use-load-more.ts";

/** As many as a page has. */
const MIN_COUNT = 20;
const MAX_PAGES = 15;

/**
 * Reads on where the loaded pages leave too little to see. The conversations that an agent has started
 * stand folded below its own, and a page may be full of them. Those of a folder may all stand further
 * down.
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
  {
    hidesOlder,
    unfoldedCount,
    hasEmptyFolder,
  }: { hidesOlder: boolean; unfoldedCount: number; hasEmptyFolder: boolean },
): void {
  const pageCount = data?.pages.length ?? 0;
  const lacksRows = unfoldedCount < MIN_COUNT && pageCount < MAX_PAGES;
  const lacksFolder = hasEmptyFolder && pageCount <= MAX_PAGES_FOR_FOLDER;
  const isDue = hasNextPage && !isFetching && !isError && !hidesOlder && (lacksRows || lacksFolder);
  useEffect(() => {
    if (isDue) void fetchNextPage();
  }, [isDue, pageCount, fetchNextPage]);
}
