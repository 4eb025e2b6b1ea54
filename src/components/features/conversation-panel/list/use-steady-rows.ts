import { type FocusEvent, useEffect, useMemo, useRef, useState } from "react";
import type { ConversationPage } from "#/hooks/conversations/refresh-conversation-pages.ts";

type Pages = readonly ConversationPage[];

/** Whether a menu of the list is open, or a text in it is being edited: either has the focus then. */
export function useIsWorkedOn() {
  const [isWorkedOn, setIsWorkedOn] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(
    () => () => {
      clearTimeout(timer.current);
      // The list may only be hidden, and come back later.
      setIsWorkedOn(false);
    },
    [],
  );
  return {
    isWorkedOn,
    focusHandlers: {
      onFocus({ target, currentTarget }: FocusEvent) {
        // The fields of the list's dialogs lie outside of it.
        const isTitle = target.matches("input") && currentTarget.contains(target);
        if (!isTitle && !target.closest("[role=menu]")) return;
        clearTimeout(timer.current);
        setIsWorkedOn(true);
      },
      onBlur() {
        clearTimeout(timer.current);
        // From one entry to the next, or from the menu to the title that is to be edited.
        timer.current = setTimeout(() => setIsWorkedOn(false));
      },
    },
  };
}

/** What the rows say now, in the places that they had. Those follow from the time and the tags. */
function keepPlaces(before: Pages, now: Pages): Pages {
  const rows = new Map(now.flatMap(({ items }) => items.map((row) => [row.id, row])));
  return before.map((page) => ({
    ...page,
    items: page.items.map((rowBefore) => {
      const { id, updated_at, tags } = rowBefore;
      const row = rows.get(id) ?? rowBefore;
      return row.updated_at === updated_at && row.tags === tags
        ? row
        : { ...row, updated_at, tags };
    }),
  }));
}

/** While the rows are held, none moves away from under the user's hand, however busy the agents are. */
export function useSteadyRows(pages: Pages | undefined, isHeld: boolean): Pages | undefined {
  const [heldPages, setHeldPages] = useState<Pages | null>(null);
  if (isHeld && pages && !heldPages) setHeldPages(pages);
  if (!isHeld && heldPages) setHeldPages(null);
  return useMemo(
    () => (heldPages && pages ? keepPlaces(heldPages, pages) : pages),
    [heldPages, pages],
  );
}
