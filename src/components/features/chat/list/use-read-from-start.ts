import { type RefObject, useEffect, useEffectEvent, useRef } from "react";
import { useOptionalScrollContext } from "../shared/chat-scroll-context.tsx";

/**
 * The chat follows its end, where a text that is longer than the screen would hide how it begins.
 * Each new subject of the element is shown from its start instead, unless the reader is elsewhere.
 */
export function useReadFromStart(
  elementRef: RefObject<HTMLElement | null>,
  subject: string | undefined,
): void {
  const scroll = useOptionalScrollContext();
  const isFollowing = useEffectEvent(() => scroll?.hitBottom ?? false);
  // It may go away and come back, which the reader doesn't need to read again.
  const shown = useRef<string>(undefined);
  useEffect(() => {
    if (!subject || subject === shown.current || !isFollowing()) return;
    // The chat has to come to rest at its end first, or it would take this for growth and go there.
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => {
        shown.current = subject;
        // What fits on the screen stays at the end.
        elementRef.current?.scrollIntoView({ block: "start" });
      });
    });
    return () => cancelAnimationFrame(frame);
  }, [elementRef, subject]);
}
