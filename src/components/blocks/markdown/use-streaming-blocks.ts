import { useMemo, useState } from "react";
import { type MarkdownBlockSource, MarkdownStream } from "./markdown-stream.ts";
import type { StreamRevealClock } from "./stream-reveal-clock.ts";

/** The text in blocks, and while it streams in the clock for the words of the last one. */
export function useStreamingBlocks(
  text: string,
  streaming: boolean,
): { blocks: MarkdownBlockSource[]; clock?: StreamRevealClock } {
  const [stream] = useState(() => new MarkdownStream());
  const blocks = useMemo(
    () => (streaming ? stream.read(text) : stream.readFinished(text)),
    [stream, text, streaming],
  );
  return { blocks, clock: streaming ? stream.clock : undefined };
}
