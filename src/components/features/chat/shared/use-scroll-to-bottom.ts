import { type RefObject, useCallback, useLayoutEffect, useMemo, useRef, useState } from "react";
import { findReadingPlace, type ReadingPlace, returnToPlace } from "./reading-place.ts";

/** So close counts as being at the bottom. */
const BOTTOM_REACH_PX = 20;
/** So long after the last movement the reader has arrived somewhere. */
const REST_MS = 100;

export type ChatScroll = {
  hitBottom: boolean;
  scrollDomToBottom: () => void;
  /** Shows an element from its start, and stays there. One that fits in the view stays at the end. */
  readFromStart: (element: Element) => void;
};

const getLastOffset = ({ scrollHeight, clientHeight }: HTMLElement) => scrollHeight - clientHeight;

const isAtBottom = (container: HTMLElement) =>
  container.scrollTop >= getLastOffset(container) - BOTTOM_REACH_PX;

/** Follows the end of what the container holds, or keeps the reader's place in it. */
function followEnd(container: HTMLElement, setHitBottom: (hitBottom: boolean) => void) {
  let isFollowing = true;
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
    if (isReader && hasMovedUp) isFollowing = false;
    else if (isAtBottom(container)) isFollowing = true;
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
    isFollowing = false;
    place = findReadingPlace(container);
    requestAnimationFrame(() => {
      isFollowing = isAtBottom(container);
    });
  };
  const keepView = () => {
    const { scrollTop } = container;
    if (isFollowing) container.scrollTop = container.scrollHeight;
    else if (place) returnToPlace(container, place);
    remember();
    // Otherwise the list would learn of it a frame later, and until then scroll back to where it thinks
    // the view is whenever a row changes its height. That looks like a reader who scrolls up.
    if (container.scrollTop !== scrollTop) container.dispatchEvent(new Event("scroll"));
  };
  const observer = new ResizeObserver(keepView);

  observer.observe(container);
  for (const content of container.children) observer.observe(content);
  // What shrinks and grows again in a hidden tab moves the container, but isn't observed.
  document.addEventListener("visibilitychange", keepView);
  container.addEventListener("scroll", handleScroll, { passive: true });
  container.addEventListener("click", handleClick);
  return {
    scrollToEnd() {
      isFollowing = true;
      container.scrollTop = container.scrollHeight;
    },
    readFromStart(element: Element) {
      clearTimeout(restTimer);
      place = { element, offset: 0 };
      returnToPlace(container, place);
      isFollowing = isAtBottom(container);
      remember();
    },
    stop() {
      observer.disconnect();
      clearTimeout(restTimer);
      document.removeEventListener("visibilitychange", keepView);
      container.removeEventListener("scroll", handleScroll);
      container.removeEventListener("click", handleClick);
    },
  };
}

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
  const follower = useRef<ReturnType<typeof followEnd>>(null);

  // Before the effects of what stands in the container, which may ask to be read.
  useLayoutEffect(() => {
    if (!scrollRef.current) return;
    const started = followEnd(scrollRef.current, setHitBottom);
    follower.current = started;
    return () => started.stop();
  }, [scrollRef, conversationId]);

  const scrollDomToBottom = useCallback(() => follower.current?.scrollToEnd(), []);
  const readFromStart = useCallback(
    (element: Element) => follower.current?.readFromStart(element),
    [],
  );
  return useMemo(
    () => ({ hitBottom, scrollDomToBottom, readFromStart }),
    [hitBottom, scrollDomToBottom, readFromStart],
  );
}
