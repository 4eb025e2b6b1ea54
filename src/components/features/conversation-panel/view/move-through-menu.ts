import type { KeyboardEvent } from "react";

/** Lets the arrow keys lead from item to item, and from either end to the other. */
export function moveThroughMenu(event: KeyboardEvent<HTMLElement>): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  if (!step) return;
  event.preventDefault();
  const items = [...event.currentTarget.querySelectorAll<HTMLElement>("[role^=menuitem]:enabled")];
  const focused = document.activeElement;
  // Of a row that has another control, the item comes first.
  const current = items.findLastIndex(
    (item) =>
      item === focused ||
      (focused && item.compareDocumentPosition(focused) & Node.DOCUMENT_POSITION_FOLLOWING),
  );
  items.at((Math.max(current, 0) + step) % items.length)?.focus();
}
