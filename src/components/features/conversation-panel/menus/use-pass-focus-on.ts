import { type RefObject, useLayoutEffect } from "react";
import { getTabbableElements } from "#/components/shared/modals/tabbable-elements.ts";

/**
 * When the button goes while it has the focus, as a row does that was archived, its neighbour in the
 * list gets it. Otherwise the keyboard would have to begin at the top of the page.
 */
export function usePassFocusOn(buttonRef: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const button = buttonRef.current;
    return () => {
      // The outermost: with its last row, a section within the list goes too.
      const list = button?.closest<HTMLElement>("section:not(section *)");
      if (!button || !list || document.activeElement !== button) return;
      const stops = getTabbableElements(list);
      const index = stops.indexOf(button);
      const nearest = [...stops.slice(index + 1), ...stops.slice(0, index).reverse()];
      queueMicrotask(() => {
        if (document.activeElement !== document.body) return;
        nearest.find(({ isConnected }) => isConnected)?.focus({ preventScroll: true });
      });
    };
  }, [buttonRef]);
}
