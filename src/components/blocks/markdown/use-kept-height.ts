import { useLayoutEffect, useRef } from "react";

const KEPT_HEIGHTS = 100;

/** By text, the one stored last at the end. */
const heights = new Map<string, number>();

function keepHeight(text: string, height: number): void {
  heights.delete(text);
  heights.set(text, height);
  const [oldest] = heights.keys();
  if (heights.size > KEPT_HEIGHTS && oldest !== undefined) heights.delete(oldest);
}

/**
 * A long text appears step by step. One that was there before, in a row that comes back into view,
 * takes its height at once: else everything around it would move, and the reader's place with it.
 */
export function useKeptHeight(text: string, isLong: boolean, isWhole: boolean) {
  const ref = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const box = ref.current;
    if (!box || !isLong || !isWhole) return;
    return () => keepHeight(text, box.offsetHeight);
  }, [text, isLong, isWhole]);
  return { ref, minHeight: isLong && !isWhole ? heights.get(text) : undefined };
}
