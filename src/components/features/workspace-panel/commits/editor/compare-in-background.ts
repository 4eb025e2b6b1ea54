import { Change } from "@codemirror/merge";
import { BackgroundThread } from "#/utils/browser/background-thread.ts";
import type { ChangedRange, TextPair } from "./compare-texts.ts";

const TIME_LIMIT_MS = 10_000;

const thread = new BackgroundThread<TextPair, ChangedRange[]>(
  () => new Worker(new URL("./compare-worker.ts", import.meta.url), { type: "module" }),
  TIME_LIMIT_MS,
);

/** Texts that can't be compared in time count as changed from beginning to end. */
export async function compareInBackground(texts: TextPair): Promise<Change[]> {
  const { original, modified } = texts;
  const ranges = await thread
    .ask(texts)
    .catch((): ChangedRange[] => [[0, original.length, 0, modified.length]]);
  return ranges.map((range) => new Change(...range));
}
