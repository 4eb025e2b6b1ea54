import { useEffect, useState } from "react";
import type { MarkdownBlockSource } from "./markdown-stream.ts";

/** How much more text is shown at a time: a few milliseconds of work. */
const STEP_LENGTH = 2_000;

function addStep(blocks: readonly MarkdownBlockSource[], shown: number): number {
  let count = Math.min(shown, blocks.length);
  for (let length = 0; count < blocks.length && length < STEP_LENGTH; count += 1) {
    length += blocks[count]?.source.length ?? 0;
  }
  return count;
}

/** How many blocks to show now. A long text appears step by step: the page never stands still. */
export function useShownBlockCount(blocks: readonly MarkdownBlockSource[]): number {
  const [shown, setShown] = useState(blocks.length === 1 ? 1 : 0);
  const count = addStep(blocks, shown);
  useEffect(() => {
    if (count === shown) return;
    const timer = setTimeout(() => setShown(count));
    return () => clearTimeout(timer);
  }, [count, shown]);
  return count;
}
