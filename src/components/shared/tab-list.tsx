import { type ComponentProps, useLayoutEffect, useRef } from "react";
import { moveThroughRow } from "./move-through-row.ts";

const TABS = "[role=tab]:enabled";

/** The Tab key reaches one tab, from which the arrow keys lead on. */
function setTabStop(list: HTMLElement): void {
  const tabs = [...list.querySelectorAll<HTMLElement>(TABS)];
  const stop =
    tabs.find((tab) => tab === document.activeElement) ??
    tabs.find((tab) => tab.ariaSelected === "true") ??
    tabs[0];
  for (const tab of tabs) tab.tabIndex = tab === stop ? 0 : -1;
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
      onKeyDown={(event) => moveThroughRow(event, TABS)}
      onFocus={({ currentTarget }) => setTabStop(currentTarget)}
      onBlur={({ currentTarget }) => setTabStop(currentTarget)}
    />
  );
}
