/** Leaves the first item of each id. */
export function uniqueById<Item extends { id: string }>(items: readonly Item[]): Item[] {
  const ids = new Set<string>();
  return items.filter(({ id }) => ids.size < ids.add(id).size);
}
