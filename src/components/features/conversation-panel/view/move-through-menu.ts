import type { KeyboardEvent } from "react";

/** Lets the arrow keys lead from item to item, and from either end to the other. */
export function moveThroughMenu(event: KeyboardEvent<HTMLElement>): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  if (!step) return;
  event.preventDefault();
  const items = [...event.currentTarget.querySelectorAll<HTMLElement>("[role^=menuitem]:enabled")];
  const current = items.findIndex((item) => item === document.activeElement);
  const from = step > 0 ? current : Math.max(current, 0);
  items.at((from + step) % items.length)?.focus();
}
