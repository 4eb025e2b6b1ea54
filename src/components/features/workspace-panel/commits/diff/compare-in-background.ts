import { BackgroundThread } from "#/utils/browser/background-thread.ts";
import type { Comparison, TextPair } from "./compare-texts.ts";

const TIME_LIMIT_MS = 10_000;

const thread = new BackgroundThread<TextPair, Comparison>(
  () => new Worker(new URL("./compare-worker.ts", import.meta.url), { type: "module" }),
  TIME_LIMIT_MS,
);

/** Texts that can't be compared in time count as changed from beginning to end. */
export async function compareInBackground(texts: TextPair): Promise<Comparison> {
  const countLines = (text: string) => text.split("\n").length;
  return thread.ask(texts).catch(() => ({
    changes: [{ a: 0, aEnd: countLines(texts.original), b: 0, bEnd: countLines(texts.modified) }],
    removedWords: [],
    insertedWords: [],
  }));
}
