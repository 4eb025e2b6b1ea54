import { type ComponentProps, type KeyboardEvent, useLayoutEffect, useRef } from "react";
import { findNextTab } from "#/utils/browser/find-next-tab.ts";

const getTabs = (list: HTMLElement): HTMLElement[] => [
  ...list.querySelectorAll<HTMLElement>("[role=tab]:enabled"),
];

/** The Tab key reaches one tab, from which the arrow keys lead on. */
function setTabStop(list: HTMLElement): void {
  const tabs = getTabs(list);
  const stop =
    tabs.find((tab) => tab === document.activeElement) ??
    tabs.find((tab) => tab.ariaSelected === "true") ??
    tabs[0];
  for (const tab of tabs) tab.tabIndex = tab === stop ? 0 : -1;
}

function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  if (event.altKey || event.ctrlKey || event.metaKey) return;
  const list = event.currentTarget;
  const tabs = getTabs(list);
  const index = tabs.findIndex((tab) => tab === event.target);
  if (index < 0) return;
  const isRightToLeft = getComputedStyle(list).direction === "rtl";
  const next = findNextTab(event.key, { index, count: tabs.length, isRightToLeft });
  if (next === null) return;
  event.preventDefault();
  tabs[next]?.focus();
}

/**
 * A row of tabs with the usual keys. They only move the focus: to select a tab may cost what the
 * user has typed in the panel of another.
 */
export function TabList(
  props: Pick<ComponentProps<"div">, "aria-label" | "className" | "children">,
) {
  const ref = useRef<HTMLDivElement>(null);
  // After each rendering: another tab may be selected, or none of them disabled any more.
  useLayoutEffect(() => {
    if (ref.current) setTabStop(ref.current);
  });
  return (
    <div
      {...props}
      ref={ref}
      role="tablist"
      onKeyDown={moveFocus}
      onFocus={({ currentTarget }) => setTabStop(currentTarget)}
      onBlur={({ currentTarget }) => setTabStop(currentTarget)}
    />
  );
}
