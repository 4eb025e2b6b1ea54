import { type RefObject, useEffect, useState } from "react";
import { useOptionalScrollContext } from "../shared/chat-scroll-context.tsx";

/** All but what rounding may cut off. */
const WHOLE = 0.9;

/**
 * Whether the reader has seen how a subject begins. The chat follows its end, where a text that is longer
 * than the screen would hide its beginning: whoever gets to that end without having seen it is taken
 * there first. Once it has been seen, it may go away and come back.
 */
export function useReadFromStart(
  /** The first lines of what has to be read. */
  startRef: RefObject<Element | null>,
  subject: string | undefined,
): boolean {
  const scroll = useOptionalScrollContext();
  const [seen, setSeen] = useState<string>();
  const isSeen = subject !== undefined && seen === subject;

  useEffect(() => {
    const start = startRef.current;
    if (!start || !subject || isSeen) return;
    const observer = new IntersectionObserver(
      (entries) => {
        if (entries.some(({ intersectionRatio }) => intersectionRatio >= WHOLE)) setSeen(subject);
      },
      { threshold: WHOLE },
    );
    observer.observe(start);
    return () => observer.disconnect();
  }, [startRef, subject, isSeen]);

  const isAtEnd = scroll?.hitBottom ?? false;
  const readFromStart = scroll?.readFromStart;
  useEffect(() => {
    if (startRef.current && subject && !isSeen && isAtEnd) readFromStart?.(startRef.current);
  }, [startRef, subject, isSeen, isAtEnd, readFromStart]);
  return isSeen;
}
