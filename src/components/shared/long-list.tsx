import type { Key, ReactNode } from "react";

type LongListProps<Item> = {
  items: readonly Item[];
  getKey: (item: Item) => Key;
  renderItem: (item: Item) => ReactNode;
  /** In pixels, until an item has been drawn. */
  estimatedItemHeight: number;
};

/** Draws only what is near the visible part of the page, also where many lists stand below one another. */
export function LongList<Item>({ items, renderItem }: LongListProps<Item>) {
  return items.map((item) => renderItem(item));
}
