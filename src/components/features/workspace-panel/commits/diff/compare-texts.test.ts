/*
 * Writes a comparison as one short string, so that a table of small texts can check lines and
 * words at once; a long generated text then checks that matching still works line by line at that
 * size. In the string, "@" gives where a change starts in each text.
 */
import { expect, test } from "vitest";
import { type ChangedWords, compareTexts } from "./compare-texts.ts";

/** As the two columns show it, with brackets around the words that changed. */
function describeChanges(original: string, modified: string): string {
  const { changes, removedWords, insertedWords } = compareTexts({ original, modified });
  // Brackets go in from the last word to the first, since each pair moves all letters behind it
  // and would shift later positions.
  const write = (text: string, sign: string, start: number, end: number, words: ChangedWords[]) =>
    text
      .split("\n")
      .map((line, index) =>
        words
          .filter((word) => word.line === index)
          .reduceRight(
            (marked, { from, to }) =>
              `${marked.slice(0, from)}[${marked.slice(from, to)}]${marked.slice(to)}`,
            line,
          ),
      )
      .slice(start, end)
      .map((line) => sign + line);
  return changes
    .flatMap(({ a, aEnd, b, bEnd }) => [
      `@${a},${b}`,
      ...write(original, "-", a, aEnd, removedWords),
      ...write(modified, "+", b, bEnd, insertedWords),
    ])
    .join(" ");
}

test.each([
  ["a\nb\nc", "a\nb\nc", ""],
  ["one\ntwo\nthree", "one\n2\nthree", "@1,1 -[two] +[2]"],
  ["let name = 1;", "let title = 1;", "@0,0 -let [name] = 1; +let [title] = 1;"],
  ["a\nb", "a\nb\nc", "@2,2 +c"],
  ["a\nb\nc", "a", "@1,1 -b -c"],
  ["b\nc", "a\nb\nc", "@0,0 +a"],
  ["a\nb\nc\n", "a\nc\n", "@1,1 -b"],
])("%j becomes %j", (original, modified, expected) => {
  expect(describeChanges(original, modified)).toBe(expected);
});

test("in a long text only the lines that changed count as changed", () => {
  // 70,000 different lines are more than the 63,488 letters that stand for lines, so some share
  // one. Every thousandth line changes, which makes 100 changes.
  const lines = Array.from({ length: 100_000 }, (_, index) => `line ${index % 70_000}`);
  const changed = lines.map((line, index) => (index % 1000 === 7 ? `${line}, new` : line));
  const { changes } = compareTexts({ original: lines.join("\n"), modified: changed.join("\n") });
  expect(changes).toHaveLength(100);
  expect(changes.every(({ a, aEnd, b, bEnd }) => aEnd === a + 1 && bEnd === b + 1)).toBe(true);
});
