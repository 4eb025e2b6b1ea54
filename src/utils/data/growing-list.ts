/** How many items two versions of a list have in common at their beginning. */
export function countSameItems<Item>(before: readonly Item[], now: readonly Item[]): number {
  let count = 0;
  while (count < before.length && before[count] === now[count]) count++;
  return count;
}

/**
 * Filters a list that mostly grows at its end: what is the same as the last time isn't looked at
 * again.
 */
export function createGrowingFilter<Item>(isKept: (item: Item) => boolean) {
  let items: readonly Item[] = [];
  let kept: readonly Item[] = [];
  return (now: readonly Item[]): readonly Item[] => {
    const same = countSameItems(items, now);
    const left = items.slice(same).filter(isKept).length;
    kept = [...kept.slice(0, kept.length - left), ...now.slice(same).filter(isKept)];
    items = now;
    return kept;
  };
}
