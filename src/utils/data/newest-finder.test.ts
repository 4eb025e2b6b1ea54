/*
 * Counts the calls of the matcher to show when the finder searches only the new items and when the
 * whole list.
 */
import { expect, test } from "vitest";
import { ChunkedList } from "./chunked-list.ts";
import { createNewestFinder } from "./newest-finder.ts";

test("finds the newest one, and looks only at what has come since", () => {
  let looks = 0;
  const findEven = createNewestFinder((item: { value: number }): item is { value: number } => {
    looks += 1;
    return item.value % 2 === 0;
  });
  // The finder compares items by identity, so a list made here continues none of the earlier ones.
  const toList = (...values: number[]) => ChunkedList.from(values.map((value) => ({ value })));
  const list = toList(1, 2, 3, 5);
  expect(findEven(list)?.value).toBe(2);
  looks = 0;
  const longer = list.append({ value: 7 });
  expect(findEven(longer)?.value).toBe(2);
  // The 5 still stands at its old index, so only the 7 is new.
  expect(looks).toBe(1);
  // One that comes late stands before others.
  const late = [...longer.toArray().slice(0, -1), { value: 4 }, ...longer.slice(4)];
  // The 4 has taken the index of the 7, so the whole list is searched again.
  expect(findEven(ChunkedList.from(late))?.value).toBe(4);
  expect(findEven(toList())).toBeUndefined();
  expect(findEven(toList(9))).toBeUndefined();
});
