import { type PointerEvent, type RefObject, useCallback, useEffect, useState } from "react";
import { useConversationStore } from "#/stores/conversation-store.ts";

const MIN_HEIGHT = 20;
export const MAX_HEIGHT = 400;
/** What Enter adds to an empty box. */
const STEP = 20;
/** Above this the suggestions would be covered. */
const TALL = 100;
const DRAG_THRESHOLD = 2;
/** So near to the window's end a composer has room to grow upwards. */
const BOTTOM_ZONE = 120;

const clampHeight = (height: number) => Math.min(MAX_HEIGHT, Math.max(MIN_HEIGHT, height));

/**
 * The text box grows with its text by itself; this is about the height that the user gives it. While
 * the user drags, it is exactly so high. Afterwards it is at least so high.
 */
export function useComposerAutoResize(inputRef: RefObject<HTMLElement | null>) {
  const [manualHeight, setManualHeight] = useState<number | null>(null);
  const [isDragging, setIsDragging] = useState(false);

  useEffect(() => {
    const input = inputRef.current;
    if (!input) return;
    const { setShouldHideSuggestions } = useConversationStore.getState();
    const observer = new ResizeObserver(() => setShouldHideSuggestions(input.clientHeight > TALL));
    observer.observe(input);
    return () => {
      observer.disconnect();
      setShouldHideSuggestions(false);
    };
  }, [inputRef]);

  const handleGripPointerDown = useCallback(
    (event: PointerEvent<HTMLElement>) => {
      const input = inputRef.current;
      const grip: HTMLElement = event.currentTarget;
      const bottom = grip.parentElement?.getBoundingClientRect().bottom ?? 0;
      if (!input || bottom < window.innerHeight - BOTTOM_ZONE) return;
      event.preventDefault();

      const startY = event.clientY;
      const startHeight = input.clientHeight;
      let height = startHeight;
      let hasMoved = false;
      const listeners = new AbortController();
      const { signal } = listeners;
      grip.setPointerCapture(event.pointerId);
      grip.addEventListener(
        "pointermove",
        (move) => {
          const distance = startY - move.clientY;
          if (!hasMoved && Math.abs(distance) < DRAG_THRESHOLD) return;
          hasMoved = true;
          height = clampHeight(startHeight + distance);
          setIsDragging(true);
          setManualHeight(height);
        },
        { signal },
      );
      grip.addEventListener(
        "lostpointercapture",
        () => {
          listeners.abort();
          setIsDragging(false);
          if (hasMoved && height <= MIN_HEIGHT) setManualHeight(null);
        },
        { signal },
      );
    },
    [inputRef],
  );

  const increaseHeightForEmptyContent = useCallback(
    () => setManualHeight((height) => clampHeight((height ?? MIN_HEIGHT) + STEP)),
    [],
  );
  const resetManualResize = useCallback(() => setManualHeight(null), []);

  return {
    heightStyle: {
      minHeight: isDragging ? undefined : (manualHeight ?? MIN_HEIGHT),
      height: isDragging ? (manualHeight ?? undefined) : undefined,
      maxHeight: MAX_HEIGHT,
    },
    handleGripPointerDown,
    increaseHeightForEmptyContent,
    resetManualResize,
  };
}
