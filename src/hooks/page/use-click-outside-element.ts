import { type RefObject, useEffect, useEffectEvent, useRef } from "react";

/**
 * Reports completed clicks outside of the element that gets the returned reference. Clicks on the
 * element of `excludeRef`, usually the button that opens and closes a menu, are left to that.
 */
export function useClickOutsideElement<Inside extends HTMLElement>(
  onOutsideClick: () => void,
  excludeRef?: RefObject<HTMLElement | null>,
): RefObject<Inside | null> {
  const insideRef = useRef<Inside>(null);
  const handleClick = useEffectEvent((event: MouseEvent) => {
    if (!insideRef.current) return;
    // The path of the dispatch: what was clicked may have left the page since.
    const path = event.composedPath();
    const isInside = [insideRef.current, excludeRef?.current].some(
      (element) => element && path.includes(element),
    );
    if (!isInside) onOutsideClick();
  });
  useEffect(() => {
    // A click that opens a menu may reach the document when the menu is there already. Only clicks
    // count whose whole way was seen.
    let current: MouseEvent | null = null;
    const begin = (event: MouseEvent) => {
      current = event;
    };
    const end = (event: MouseEvent) => {
      if (event === current) handleClick(event);
    };
    document.addEventListener("click", begin, true);
    document.addEventListener("click", end);
    return () => {
      document.removeEventListener("click", begin, true);
      document.removeEventListener("click", end);
    };
  }, []);
  return insideRef;
}
