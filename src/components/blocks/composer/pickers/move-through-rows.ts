import type { KeyboardEvent } from "react";

export const findRows = (menu: HTMLElement) => [
  ...menu.querySelectorAll<HTMLElement>("button:enabled, a"),
];

/** The keys that lead through a menu, for rows that also stand where there is none. */
export function moveThroughRows(event: KeyboardEvent<HTMLElement>): void {
  const rows = findRows(event.currentTarget);
  const current = rows.findIndex((row) => row === document.activeElement);
  const targets: Record<string, number> = {
    ArrowDown: (current + 1) % rows.length,
    ArrowUp: current > 0 ? current - 1 : -1,
    Home: 0,
    End: -1,
  };
  const target = targets[event.key];
  if (target === undefined) return;
  event.preventDefault();
  event.stopPropagation();
  rows.at(target)?.focus();
}
