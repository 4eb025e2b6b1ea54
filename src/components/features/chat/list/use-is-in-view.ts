/*
 * Turns true once an element has stayed in view for the given time, by restarting a timer on each
 * report of an intersection observer.
 */
import { type RefObject, useEffect, useState } from "react";

/** Whether the element has been on the screen for so long, with this subject. */
export function useIsInView(
  elementRef: RefObject<HTMLElement | null>,
  subject: string | undefined,
  durationMs: number,
): boolean {
  const [seen, setSeen] = useState<string>();
  useEffect(() => {
    const element = elementRef.current;
    if (!subject || !element) return;
    let timer: number | undefined;
    const observer = new IntersectionObserver((entries) => {
      clearTimeout(timer);
      if (entries.at(-1)?.isIntersecting) {
        timer = window.setTimeout(() => setSeen(subject), durationMs);
      } else setSeen(undefined);
    });
    observer.observe(element);
    return () => {
      observer.disconnect();
      clearTimeout(timer);
    };
  }, [elementRef, subject, durationMs]);
  // A new subject makes this false at once, as the state still holds the old one.
  return subject !== undefined && seen === subject;
}
