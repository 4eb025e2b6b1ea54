/*
 * Checks the line counts from two sides: whole texts compared with each other, and a ready unified
 * diff. Small random texts are held against an exact but slow table, while one long pair is held
 * only to a time limit and to bounds. The random numbers come from fixed seeds, so a failure can
 * be repeated.
 */
import { expect, test } from "vitest";
import { countLineChanges } from "./count-line-changes.ts";
import { countUnifiedDiffLines } from "./count-unified-diff-lines.ts";

/** Numbers that look random and are the same in every run. */
function createRandom(seed: number) {
  let state = seed;
  return (limit: number) => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) >>> 0;
    // The lowest bits of such a generator repeat after few steps, so eight are dropped before the
    // remainder is taken.
    return (state >>> 8) % limit;
  };
}

/** The lines that stay, by the plain table of all pairs. */
function countExactly(before: string[], after: string[]): number {
  // Entry `i` holds the most lines that can stay between the lines read so far and the first `i`
  // of `after`; entry 0 remains 0.
  let row = Array.from({ length: after.length + 1 }, () => 0);
  for (const line of before) {
    // Built apart from `row`, whose entries must still be those of the line before.
    const next = [0];
    for (const [index, other] of after.entries()) {
      next.push(
        line === other ? (row[index] ?? 0) + 1 : Math.max(row[index + 1] ?? 0, next[index] ?? 0),
      );
    }
    row = next;
  }
  return row.at(-1) ?? 0;
}

// When two blocks swap places only one can stay: of `a b c d` against `c d a b` two lines match,
// which leaves two additions and two deletions.
test.each([
  ["", "a\nb", 2, 0],
  ["a\nb\n", "", 0, 2],
  ["a\nb\nc", "a\nx\nc", 1, 1],
  ["a\nb\nc\nd", "c\nd\na\nb", 2, 2],
  ["same", "same", 0, 0],
])("%j becomes %j", (original, modified, additions, deletions) => {
  expect(countLineChanges(original, modified)).toEqual({ additions, deletions });
});

test("few edits leave as many lines as possible", () => {
  const random = createRandom(7);
  for (let round = 0; round < 200; round += 1) {
    // One to 40 lines drawn from only 12 different ones, so repeated lines are common.
    const text = () => Array.from({ length: random(40) + 1 }, () => `line ${random(12)}`);
    const [before, after] = [text(), text()];
    const { additions } = countLineChanges(before.join("\n"), after.join("\n"));
    expect(additions).toBe(after.length - countExactly(before, after));
  }
});

test("long texts with little in common are counted in time, and no line twice", () => {
  const random = createRandom(3);
  const before = Array.from({ length: 30_000 }, (_, index) =>
    index % 3 === 0 ? `only here ${index}` : `line ${random(5000)}`,
  );
  // Every tenth line stays where it is, the rest is in another order.
  const after = before.map((line, index) => (index % 10 === 0 ? line : `line ${random(5000)}`));
  const start = performance.now();
  const { additions, deletions } = countLineChanges(before.join("\n"), after.join("\n"));
  expect(performance.now() - start).toBeLessThan(5000);
  // Both texts have 30,000 lines, so the same number of matches is taken from either total.
  expect(additions).toBe(deletions);
  expect(additions).toBeGreaterThan(0);
  // The 1,000 lines that stand only once on either side stay at least.
  expect(additions).toBeLessThanOrEqual(29_000);
});

test("a unified diff is counted by its hunks", () => {
  const diff = [
    "diff --git a/one b/one",
    "index 1..2 100644",
    "--- a/one",
    "+++ b/one",
    "@@ -1,2 +1,2 @@",
    " stays",
    "-goes",
    "+comes",
    "\\ No newline at end of file",
    "diff --git a/two b/two",
    "--- /dev/null",
    "+++ b/two",
    "@@ -0,0 +1 @@",
    "+comes",
  ].join("\n");
  // `+++ b/one` stands before its hunk and is not counted, and the second `diff --git` closes the
  // first hunk, so the headers of `two` are not counted either.
  expect(countUnifiedDiffLines(diff)).toEqual({ additions: 2, deletions: 1 });
});
