import { type RefObject, useCallback, useEffect, useMemo, useRef, useState } from "react";
import { findReadingPlace, type ReadingPlace, returnToPlace } from "./reading-place.ts";

/** So close counts as being at the bottom. */
const BOTTOM_REACH_PX = 20;
/** So long after the last movement the reader has arrived somewhere. */
const REST_MS = 100;

export type ChatScroll = {
  hitBottom: boolean;
  scrollDomToBottom: () => void;
};

const getLastOffset = ({ scrollHeight, clientHeight }: HTMLElement) => scrollHeight - clientHeight;

const isAtBottom = (container: HTMLElement) =>
  container.scrollTop >= getLastOffset(container) - BOTTOM_REACH_PX;

/**
 * Keeps the end of what the container holds in view, whatever grows or shrinks. Once the reader has
 * scrolled up, it keeps what they read in its place instead: a browser can't do that for rows which the
 * list places itself. Each conversation opens at its end.
 */
export function useScrollToBottom(
  scrollRef: RefObject<HTMLElement | null>,
  conversationId: string | null,
): ChatScroll {
  const [hitBottom, setHitBottom] = useState(true);
  const autoScroll = useRef(true);

  useEffect(() => {
    const container = scrollRef.current;
    if (!container) return;
    autoScroll.current = true;
    const known = { offset: 0, lastOffset: 0 };
    let place: ReadingPlace | null = null;
    let restTimer: number | undefined;
    const remember = () => {
      known.offset = container.scrollTop;
      known.lastOffset = getLastOffset(container);
      setHitBottom(isAtBottom(container));
    };

    const handleScroll = () => {
      const { scrollTop } = container;
      const lastOffset = getLastOffset(container);
      // What grows or shrinks moves the container, too, and says nothing about the reader.
      const isReader = lastOffset === known.lastOffset;
      const hasMovedUp = scrollTop < known.offset - 1 && scrollTop < lastOffset - 1;
      if (isReader && hasMovedUp) autoScroll.current = false;
      else if (isAtBottom(container)) autoScroll.current = true;
      if (scrollTop !== known.offset && (isReader || !place)) {
        place = null;
        clearTimeout(restTimer);
        restTimer = window.setTimeout(() => (place = findReadingPlace(container)), REST_MS);
      }
      remember();
    };
    // Whoever opens something reads it from its beginning.
    const handleClick = ({ target }: MouseEvent) => {
      if (!(target instanceof Element) || !target.closest("[aria-expanded]")) return;
      autoScroll.current = false;
      place = findReadingPlace(container);
      requestAnimationFrame(() => {
        autoScroll.current = isAtBottom(container);
      });
    };
    const observer = new ResizeObserver(() => {
      if (autoScroll.current) container.scrollTop = container.scrollHeight;
      else if (place) returnToPlace(container, place);
      remember();
    });

    observer.observe(container);
    for (const content of container.children) observer.observe(content);
    container.addEventListener("scroll", handleScroll, { passive: true });
    container.addEventListener("click", handleClick);
    return () => {
      observer.disconnect();
      clearTimeout(restTimer);
      container.removeEventListener("scroll", handleScroll);
      container.removeEventListener("click", handleClick);
    };
  }, [scrollRef, conversationId]);

  const scrollDomToBottom = useCallback(() => {
    autoScroll.current = true;
    const container = scrollRef.current;
    if (container) container.scrollTop = container.scrollHeight;
  }, [scrollRef]);

  return useMemo(() => ({ hitBottom, scrollDomToBottom }), [hitBottom, scrollDomToBottom]);
}
