import { setTimeout as sleep } from "node:timers/promises";
import type { openAnswerStream } from "../open-answer-stream.ts";

const PIECES = 20;
const PAUSE_MS = 10;
const SLOW_PAUSE_MS = 200;

/** Streams a text as a model would: in a few quick pieces, or word by word for people to watch. */
export async function typeOut(
  stream: ReturnType<typeof openAnswerStream>,
  text: string,
  signal: AbortSignal,
  { kind = "text" as "text" | "reasoning", slowly = false } = {},
): Promise<void> {
  const words = text.split(/(?<=\s)/);
  const size = slowly ? 1 : Math.ceil(words.length / PIECES);
  for (let at = 0; at < words.length; at += size) {
    stream.add(kind, words.slice(at, at + size).join(""));
    await sleep(slowly ? SLOW_PAUSE_MS : PAUSE_MS, undefined, { signal });
  }
}
