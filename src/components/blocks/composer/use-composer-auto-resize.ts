import { type PointerEvent, type RefObject, useCallback, useEffect, useState } from "react";
import { useConversationStore } from "#/stores/conversation-store.ts";

const MIN_HEIGHT = 20;
const MAX_HEIGHT = 400;
const LINE_HEIGHT = 20;
/** Above this the suggestions would be covered. */
const TALL = 100;
const DRAG_THRESHOLD = 2;
/** So near to the window's end a composer has room to grow upwards. */
const BOTTOM_ZONE = 120;

const clampHeight = (height: number) => Math.min(MAX_HEIGHT, Math.max(MIN_HEIGHT, height));

const hasRoomAbove = (grip: HTMLElement): boolean =>
  (grip.parentElement?.getBoundingClientRect().bottom ?? 0) >= window.innerHeight - BOTTOM_ZONE;

/**
 * The text box grows with its text by itself; this is about the height that the user gives it. After
 * a drag it is exactly so high, and from the next change of the text on at least so high.
 */
export function useComposerAutoResize(inputRef: RefObject<HTMLTextAreaElement | null>) {
  const [size, setSize] = useState({ height: MIN_HEIGHT, isExact: false });
  const [canResize, setCanResize] = useState(false);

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
      if (!input || !hasRoomAbove(grip)) return;
      event.preventDefault();

      const startY = event.clientY;
      const startHeight = input.clientHeight;
      let hasMoved = false;
      const listeners = new AbortController();
      const { signal } = listeners;
      grip.setPointerCapture(event.pointerId);
      grip.addEventListener(
        "pointermove",
        (move) => {
          const distance = startY - move.clientY;
          hasMoved ||= Math.abs(distance) >= DRAG_THRESHOLD;
          if (hasMoved) setSize({ height: clampHeight(startHeight + distance), isExact: true });
        },
        { signal },
      );
      grip.addEventListener("lostpointercapture", () => listeners.abort(), { signal });
    },
    [inputRef],
  );

  const followText = useCallback(() => {
    setSize((current) => (current.isExact ? { ...current, isExact: false } : current));
    const input = inputRef.current;
    if (!input || CSS.supports("field-sizing", "content")) return;
    input.rows = 1;
    input.rows = input.scrollHeight / LINE_HEIGHT;
  }, [inputRef]);

  return {
    heightStyle: {
      [size.isExact ? "height" : "minHeight"]: size.height,
      maxHeight: MAX_HEIGHT,
    },
    grip: {
      onPointerEnter: ({ currentTarget }: PointerEvent<HTMLElement>) =>
        setCanResize(hasRoomAbove(currentTarget)),
      onPointerDown: handleGripPointerDown,
      style: { cursor: canResize ? "ns-resize" : undefined },
    },
    followText,
    /** What Enter does in an empty box. */
    addLine: () =>
      setSize(({ height }) => ({ height: clampHeight(height + LINE_HEIGHT), isExact: false })),
    forgetHeight: () => setSize({ height: MIN_HEIGHT, isExact: false }),
  };
}
