/*
 * Answers each message that brings two texts with one that holds their line totals.
 */
import { countLineChanges } from "#/utils/git/count-line-changes.ts";

export type TextPair = { original: string; modified: string };

addEventListener("message", ({ data }: MessageEvent<TextPair>) => {
  postMessage(countLineChanges(data.original, data.modified));
});
