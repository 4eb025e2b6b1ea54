/** Puts an item in the place of the one with the same key, or at the end. */
export function putItem<Key extends string, Item extends Record<Key, unknown>>(
  items: Item[],
  key: Key,
  item: Item,
): void {
  const index = items.findIndex((other) => other[key] === item[key]);
  if (index < 0) items.push(item);
  else items[index] = item;
}

/** Tells whether there was such an item. */
export function removeItem<Key extends string, Item extends Record<Key, unknown>>(
  items: Item[],
  key: Key,
  value: Item[Key],
): boolean {
  const index = items.findIndex((item) => item[key] === value);
  if (index >= 0) items.splice(index, 1);
  return index >= 0;
}
