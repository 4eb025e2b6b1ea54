import { ChunkedList } from "./chunked-list.ts";

/**
 * Finds the newest item of a kind in a list that mostly grows at its end: what was there the last
 * time isn't looked at again. For lists that lose no items.
 */
export function createNewestFinder<Item, Found extends Item>(
  isMatch: (item: Item) => item is Found,
) {
  let known = ChunkedList.from<Item>();
  let newest: Found | undefined;
  return (now: ChunkedList<Item>): Found | undefined => {
    const isContinued = known.length > 0 && now.at(known.length - 1) === known.at(-1);
    newest = isContinued
      ? (now.slice(known.length).findLast(isMatch) ?? newest)
      : now.toArray().findLast(isMatch);
    known = now;
    return newest;
  };
}
