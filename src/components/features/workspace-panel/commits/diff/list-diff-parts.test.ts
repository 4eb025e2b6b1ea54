/*
 * Lays out two small changes in a text of 24 lines and checks folds, rows and their order as short
 * strings, where "|" marks a changed row and "=" a common one.
 */
import { expect, test } from "vitest";
import { listDiffParts } from "./list-diff-parts.ts";

const describeParts = (openFolds?: ReadonlySet<number>, isOneColumn = false) =>
  listDiffParts({
    // Line 10 became two, and line 21 is gone.
    changes: [
      { a: 10, aEnd: 11, b: 10, bEnd: 12 },
      { a: 21, aEnd: 22, b: 22, bEnd: 22 },
    ],
    lineCountA: 24,
    openFolds,
    isOneColumn,
  }).map((part) =>
    part.kind === "fold"
      ? `fold ${part.firstLine}+${part.lineCount}`
      : part.rows
          .map(({ a, b, isChanged }) => `${a ?? ""}${isChanged ? "|" : "="}${b ?? ""}`)
          .join(" "),
  );

test("what both texts have is folded, but for the lines around a change", () => {
  // Between the changes, three lines of context at each end leave 14 to 17: four, just enough to
  // fold.
  expect(describeParts(new Set())).toEqual([
    "fold 0+7",
    "7=7 8=8 9=9 10|10 |11 11=12 12=13 13=14",
    "fold 14+4",
    "18=19 19=20 20=21 21| 22=22 23=23",
  ]);
  expect(describeParts(new Set([0]))[0]).toMatch(/^0=0 1=1 .* 13=14$/);
  // Without folds there are 25 rows, exactly one full part.
  expect(describeParts()).toHaveLength(1);
});

test("in one column, what went stands above what came", () => {
  expect(describeParts(new Set(), true)[1]).toBe("7=7 8=8 9=9 10| |10 |11 11=12 12=13 13=14");
});
