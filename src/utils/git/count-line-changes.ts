import { countMatchedLines } from "./count-matched-lines.ts";
import type { LineTotals } from "./count-unified-diff-lines.ts";

/** The break at the end of the last line begins no other. */
const toLines = (text: string) => (text === "" ? [] : text.replace(/\n$/, "").split("\n"));

/** How many lines lead from one text to the other. */
export function countLineChanges(original: string, modified: string): LineTotals {
  const before = toLines(original);
  const after = toLines(modified);
  const matched = before.length && after.length && countMatchedLines(before, after);
  return { additions: after.length - matched, deletions: before.length - matched };
}
