/*
 * Checks the line diff in a compact form, each line with a sign before its text: context around a
 * change, common lines between changes, and the limit on size.
 */
import { expect, test } from "vitest";
import { computeLineDiff } from "./line-diff.ts";

const SIGNS = { add: "+", del: "-", ctx: " " };
const diff = (oldText: string, newText: string) =>
  computeLineDiff(oldText, newText).map(({ type, text }) => SIGNS[type] + text);
const lines = (count: number, prefix = "") =>
  Array.from({ length: count }, (_, index) => `${prefix}${index + 1}`);

test("a change is shown among three lines before and after it", () => {
  // `with` copies the array, and index 4 is the fifth line.
  const changed = lines(10).with(4, "new");
  expect(diff(lines(10).join("\n"), changed.join("\n"))).toEqual([
    " 2",
    " 3",
    " 4",
    "-5",
    "+new",
    " 6",
    " 7",
    " 8",
  ]);
});

// Splitting an empty text gives one empty line, hence the lone "-" in the last row.
test.each([
  ["a\nb", "a\nb", []],
  ["a\na", "a\na\na", [" a", " a", "+a"]],
  ["x\nsame\ny", "z\nsame\nw", ["-x", "+z", " same", "-y", "+w"]],
  ["", "a", ["-", "+a"]],
])("%j against %j", (oldText, newText, expected) => {
  expect(diff(oldText, newText)).toEqual(expected);
});

test("a change too large to compare goes and comes as a whole", () => {
  // 600 times 600 lines would take 360,000 cells, over the limit of 250,000, so all deletions come
  // before the first addition.
  const result = diff(lines(600, "a").join("\n"), lines(600, "b").join("\n"));
  expect(result.findIndex((line) => line.startsWith("+"))).toBe(600);
  expect(result).toHaveLength(1200);
});
