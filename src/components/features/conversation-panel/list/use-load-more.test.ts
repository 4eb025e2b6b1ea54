// @vitest-environment jsdom
import { act, cleanup, renderHook } from "@testing-library/react";
import { useState } from "react";
import { afterEach, expect, test } from "vitest";
import { useLoadMore } from "./use-load-more.ts";

afterEach(cleanup);

/**
 * The query as the hook takes it. The fake below fills in only what the hook reads, hence its
 * cast.
 */
type Query = Parameters<typeof useLoadMore>[0];

/** Nine more pages, of which only some bring anything to see. */
function useList({
  isGrouped = false,
  newsOnPage = Infinity,
  failsOnPage = Infinity,
  lastPage = Infinity,
}: {
  isGrouped?: boolean;
  newsOnPage?: number;
  failsOnPage?: number;
  /** Those after it repeat it. */
  lastPage?: number;
}) {
  const [pageCount, setPageCount] = useState(1);
  const query = {
    data: {
      pages: Array.from({ length: pageCount }, (_, page) => ({
        items: [{ id: Math.min(page + 1, lastPage) }],
      })),
    },
    hasNextPage: pageCount < 10,
    isFetching: false,
    // Made anew in each render, so it counts on from the page count of that render. A failing call
    // adds no page and only reports the error.
    async fetchNextPage() {
      const isError = pageCount + 1 === failsOnPage;
      if (!isError) setPageCount(pageCount + 1);
      return { isError };
    },
  } as unknown as Query;
  // With news on page 6, pages 2 to 5 leave the count at 4, and page 6 makes it 5.
  const entryCount = pageCount >= newsOnPage ? 5 : 4;
  return { pageCount, ...useLoadMore(query, { entryCount, isGrouped }) };
}

// The last number includes the page that is there from the start: a new folder gives 1 + 3 = 4.
// With 5 as the last page, page 6 brings id 5 again and ends it.
test.each([
  ["until something new shows", { newsOnPage: 6 }, 6],
  ["to the end when nothing does", {}, 10],
  ["three pages for a new folder", { isGrouped: true }, 4],
  ["until the server fails", { failsOnPage: 5 }, 4],
  ["until the server repeats itself", { lastPage: 5 }, 6],
])("one press loads %s", async (_case, options, expected) => {
  const { result } = renderHook(() => useList(options));
  await act(async () => result.current.loadMore());
  expect(result.current).toMatchObject({ pageCount: expected, isLoadingMore: false });
});
