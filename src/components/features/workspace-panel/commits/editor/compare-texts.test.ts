/*
 * Checks compareTexts by writing its ranges back into the text as marks, so that an expected
 * result reads as one string. Short texts pin the exact marks for words, whole lines and both ends
 * of a text; a long one checks only the number and kind of ranges.
 */
import { expect, test } from "vitest";
import { compareTexts } from "./compare-texts.ts";

/** Writes what went as "[-…]" and what came as "[+…]". */
function describeChanges(original: string, modified: string): string {
  let text = "";
  let end = 0;
  let endB = 0;
  for (const [fromA, toA, fromB, toB] of compareTexts({ original, modified })) {
    const same = original.slice(end, fromA);
    // What lies between two ranges has to be the same in both texts, or the marks would hide a
    // wrong offset.
    expect(modified.slice(endB, fromB)).toBe(same);
    text += same;
    if (toA > fromA) text += `[-${original.slice(fromA, toA)}]`;
    if (toB > fromB) text += `[+${modified.slice(fromB, toB)}]`;
    [end, endB] = [toA, toB];
  }
  expect(modified.slice(endB)).toBe(original.slice(end));
  return text + original.slice(end);
}

test.each([
  ["a\nb\nc", "a\nb\nc", "a\nb\nc"],
  ["one\ntwo\nthree", "one\n2\nthree", "one\n[-two][+2]\nthree"],
  ["let name = 1;", "let title = 1;", "let [-name][+title] = 1;"],
  ["a\nb", "a\nb\nc", "a\nb[+\nc]"],
  ["a\nb\nc", "a", "a[-\nb\nc]"],
  ["b\nc", "a\nb\nc", "[+a\n]b\nc"],
  ["a\nb\nc\n", "a\nc\n", "a\n[-b\n]c\n"],
])("%j becomes %j", (original, modified, expected) => {
  expect(describeChanges(original, modified)).toBe(expected);
});

test("in a long text only the lines that changed count as changed", () => {
  const lines = Array.from({ length: 100_000 }, (_, index) => `line ${index % 70_000}`);
  const changed = lines.map((line, index) => (index % 1000 === 7 ? `${line}, new` : line));
  const ranges = compareTexts({ original: lines.join("\n"), modified: changed.join("\n") });
  // One line in 1000 changes, which makes 100. Each only gains ", new", so its range is empty in
  // the first text.
  expect(ranges).toHaveLength(100);
  expect(ranges.every(([fromA, toA]) => fromA === toA)).toBe(true);
});
