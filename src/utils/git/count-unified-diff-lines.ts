export type LineTotals = { additions: number; deletions: number };

/** Counts the lines of a unified diff, of one file or of several. */
export function countUnifiedDiffLines(diff: string): LineTotals {
  let additions = 0;
  let deletions = 0;
  let isInHunk = false;
  for (const line of diff.split("\n")) {
    if (line.startsWith("diff --git") || line.startsWith("index ")) isInHunk = false;
    else if (line.startsWith("@@")) isInHunk = true;
    else if (isInHunk && line.startsWith("+")) additions += 1;
    else if (isInHunk && line.startsWith("-")) deletions += 1;
  }
  return { additions, deletions };
}
