import { type RefObject, useEffect, useRef } from "react";

/** Tells for how many milliseconds the element has been in view since `subject` changed; 0 when it is not. */
export function useTimeOnScreen(
  elementRef: RefObject<HTMLElement | null>,
  subject: string | undefined,
): () => number {
  const shownAt = useRef(Infinity);
  useEffect(() => {
    const element = elementRef.current;
    if (!subject || !element) return;
    const observer = new IntersectionObserver((entries) => {
      shownAt.current = entries.at(-1)?.isIntersecting ? performance.now() : Infinity;
    });
    observer.observe(element);
    return () => {
      observer.disconnect();
      shownAt.current = Infinity;
    };
  }, [elementRef, subject]);
  return () => Math.max(0, performance.now() - shownAt.current);
}
