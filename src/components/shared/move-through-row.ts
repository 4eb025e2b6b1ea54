import type { KeyboardEvent } from "react";
import { findNextTab } from "#/utils/browser/find-next-tab.ts";

/**
 * Lets the arrow keys lead through what stands in a row. The Tab key then needs to reach only one of it:
 * the others get a `tabIndex` of -1.
 */
export function moveThroughRow(
  event: KeyboardEvent<HTMLElement>,
  selector = ":is(a, button:enabled):not([aria-hidden])",
): void {
  if (event.altKey || event.ctrlKey || event.metaKey) return;
  const row = event.currentTarget;
  const stops = [...row.querySelectorAll<HTMLElement>(selector)];
  // Menus and dialogs that the row has opened have keys of their own.
  const index = stops.findIndex((stop) => stop === event.target);
  if (index < 0) return;
  const isRightToLeft = getComputedStyle(row).direction === "rtl";
  const next = findNextTab(event.key, { index, count: stops.length, isRightToLeft });
  if (next === null) return;
  event.preventDefault();
  stops[next]?.focus();
}
