// @vitest-environment jsdom
import { act, cleanup, renderHook } from "@testing-library/react";
import { useState } from "react";
import { afterEach, expect, test } from "vitest";
import { useFillList } from "./use-fill-list.ts";

// Testing Library cleans up by itself only where afterEach is a global, and here it is imported.
afterEach(cleanup);

type Query = Parameters<typeof useFillList>[0];

/** The count of pages after all that the list has read by itself, of 30. */
async function countPages({ newRows = 20, folderOnPage = 1, hidesOlder = false }) {
  const { result } = renderHook(() => {
    const [pageCount, setPageCount] = useState(1);
    // Holds just the fields that the test needs, hence the cast.
    const query = {
      data: { pages: Array.from({ length: pageCount }) },
      hasNextPage: pageCount < 30,
      isFetching: false,
      isError: false,
      fetchNextPage: async () => setPageCount(pageCount + 1),
    } as unknown as Query;
    // The folder stays empty until the page that fills it is loaded.
    const hasEmptyFolder = pageCount < folderOnPage;
    useFillList(query, { hidesOlder, unfoldedCount: pageCount * newRows, hasEmptyFolder });
    return pageCount;
  });
  // Lets the chain of effects and reads run to its end before the count is taken.
  await act(async () => {});
  return result.current;
}

// The counts include the first page. With 5 new rows a page, 3 pages give 15 rows and reading goes
// on; the fourth makes 20 and ends it.
test.each([
  ["nothing when a page is full", {}, 1],
  ["until there is a page full of rows", { newRows: 5 }, 4],
  ["no more than fifteen pages for them", { newRows: 0 }, 15],
  ["until no folder is empty", { folderOnPage: 3 }, 3],
  ["three more pages for a folder", { folderOnPage: 9 }, 4],
  ["nothing that would be hidden", { newRows: 0, folderOnPage: 9, hidesOlder: true }, 1],
])("reads %s", async (_case, list, expected) => {
  expect(await countPages(list)).toBe(expected);
});
