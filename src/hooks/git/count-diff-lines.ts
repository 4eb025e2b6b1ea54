/*
 * Counts the added and deleted lines of one file in the cheapest way its data allows. A unified
 * diff is counted as it stands; without one the two texts are compared, on this thread if either
 * is empty, else in a worker that all callers share.
 */
import type { GitFileDiff } from "#/api/git/agent-server-git-service.ts";
import { BackgroundThread } from "#/utils/browser/background-thread.ts";
import { countLineChanges } from "#/utils/git/count-line-changes.ts";
import { countUnifiedDiffLines, type LineTotals } from "#/utils/git/count-unified-diff-lines.ts";
import type { TextPair } from "./count-lines-worker.ts";

const TIME_LIMIT_MS = 10_000;

const thread = new BackgroundThread<TextPair, LineTotals>(
  () => new Worker(new URL("./count-lines-worker.ts", import.meta.url), { type: "module" }),
  TIME_LIMIT_MS,
);

/** Two long texts take up to a second, in which the page must not stand still. */
export async function countDiffLines({
  original,
  modified,
  diff,
}: GitFileDiff): Promise<LineTotals> {
  if (diff) return countUnifiedDiffLines(diff);
  // An empty `diff` gets here too.
  if (original === "" || modified === "") return countLineChanges(original, modified);
  return thread.ask({ original, modified });
}
