import { type RefObject, useCallback, useEffect, useMemo, useRef, useState } from "react";

/** So close counts as being at the bottom. */
const BOTTOM_REACH_PX = 20;

export type ChatScroll = {
  scrollRef: RefObject<HTMLElement | null>;
  /** New content is followed, until the reader scrolls up. */
  autoScroll: boolean;
  setAutoScroll: (autoScroll: boolean) => void;
  hitBottom: boolean;
  setHitBottom: (hitBottom: boolean) => void;
  scrollDomToBottom: () => void;
  onChatBodyScroll: (container: HTMLElement) => void;
};

/** `follow`: the content grows by itself, so the bottom is kept in view frame by frame. */
export function useScrollToBottom(
  scrollRef: RefObject<HTMLElement | null>,
  follow = false,
): ChatScroll {
  const [autoScroll, setAutoScroll] = useState(true);
  const [hitBottom, setHitBottom] = useState(true);
  const lastOffset = useRef(0);

  const onChatBodyScroll = useCallback((container: HTMLElement) => {
    const { scrollTop, clientHeight, scrollHeight } = container;
    const isAtBottom = scrollTop + clientHeight >= scrollHeight - BOTTOM_REACH_PX;
    setHitBottom(isAtBottom);
    if (isAtBottom) setAutoScroll(true);
    else if (scrollTop < lastOffset.current) setAutoScroll(false);
    lastOffset.current = scrollTop;
  }, []);

  const scrollDomToBottom = useCallback(() => {
    requestAnimationFrame(() => {
      setAutoScroll(true);
      setHitBottom(true);
      const container = scrollRef.current;
      if (container) container.scrollTop = container.scrollHeight;
    });
  }, [scrollRef]);

  useEffect(() => {
    if (!follow || !autoScroll) return;
    let previous = scrollRef.current?.scrollTop ?? 0;
    let frame = requestAnimationFrame(function keepUp() {
      const container = scrollRef.current;
      if (container) {
        const bottom = container.scrollHeight - container.clientHeight;
        const isAbove = container.scrollTop < bottom - 1;
        if (isAbove && container.scrollTop < previous - 1) {
          setAutoScroll(false);
          return;
        }
        if (isAbove) container.scrollTop = bottom;
        previous = container.scrollTop;
      }
      frame = requestAnimationFrame(keepUp);
    });
    return () => cancelAnimationFrame(frame);
  }, [follow, autoScroll, scrollRef]);

  return useMemo(
    () => ({
      scrollRef,
      autoScroll,
      setAutoScroll,
      hitBottom,
      setHitBottom,
      scrollDomToBottom,
      onChatBodyScroll,
    }),
    [scrollRef, autoScroll, hitBottom, scrollDomToBottom, onChatBodyScroll],
  );
}
