/** The items that a request's `limit` and `offset` ask for. */
export function readPage<Item>(items: Item[], { url }: Request): Item[] {
  const query = new URL(url).searchParams;
  const offset = Number(query.get("offset")) || 0;
  return items.slice(offset, offset + Number(query.get("limit") ?? 50));
}
