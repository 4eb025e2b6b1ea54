/*
 * Checks how Markdown text is cut into blocks, first through the boundary search alone and then
 * through `MarkdownStream`. The stream tests depend on the order of their calls, since `read`
 * continues from the text and offsets that the call before it left behind. They compare either the
 * blocks themselves or the HTML rendered from them.
 */
import { expect, test } from "vitest";
import { findStableBlockBoundary } from "./find-stable-block-boundary.ts";
import { htmlParser } from "./markdown-parser.ts";
import { MarkdownStream } from "./markdown-stream.ts";

test.each([
  ["the last two blocks may still grow", "one\n\ntwo\n\nthree", "two\n\nthree"],
  ["two blocks are all tail", "one\n\ntwo", "one\n\ntwo"],
  ["no cut without a blank line", "# Head\ntext\n\ntwo\n\nthree", "two\n\nthree"],
  ["a blank line inside a fence is no boundary", "```\na\n\nb\n\nc", "```\na\n\nb\n\nc"],
  [
    "an open element holds what follows",
    "<details>\n\none\n\ntwo\n\nthree",
    "<details>\n\none\n\ntwo\n\nthree",
  ],
  ["a closed one does not", "<p>a</p>\n\none\n\ntwo\n\nthree", "two\n\nthree"],
  [
    "a definition serves what follows",
    "[a]: b\n\n[a]\n\ntwo\n\nthree",
    "[a]: b\n\n[a]\n\ntwo\n\nthree",
  ],
])("%s", (_, text, tail) => {
  // The search begins at offset 9, behind a finished block, and its result counts from the start
  // of the whole text. In the first case that is 14, where "two" begins; with nothing to cut it
  // stays 9.
  const start = "Before.\n\n";
  expect((start + text).slice(findStableBlockBoundary(start + text, start.length))).toBe(tail);
});

const ANSWER = `# Title
Text right below, with **bold** words.

- a list

  with a paragraph
- and another item

1. numbered

\`\`\`md
# no heading

- no list
\`\`\`

> a quote
continued

<details>

inside

</details>

| a | b |
| - | - |
| 1 | 2 |

    indented code

    goes on

Setext
------

The end.
`.repeat(3);

test("a text read piece by piece shows what the whole text shows", () => {
  const stream = new MarkdownStream();
  let finished: string[] = [];
  for (let length = 0; length <= ANSWER.length; length += 7) {
    const blocks = stream.read(ANSWER.slice(0, length)).map(({ source }) => source);
    // Blocks once finished must come back unchanged in the next, longer prefix. The last one is
    // left out because it may still grow.
    expect(blocks.slice(0, finished.length)).toEqual(finished);
    finished = blocks.slice(0, -1);
  }
  const blocks = stream.readFinished(ANSWER);
  expect(blocks.length).toBeGreaterThan(10);
  expect(blocks.map(({ source }) => htmlParser.render(source)).join("")).toBe(
    htmlParser.render(ANSWER),
  );
});

test("a text that replaces another starts over", () => {
  const stream = new MarkdownStream();
  stream.read("one\n\ntwo\n\nthree", 0);
  expect(stream.read("1\n\n2", 10)).toEqual([{ source: "1\n\n2", start: 0 }]);
  // The first text arrived at 0, which at 10 is still within the 280 ms window, so it is the reset
  // that empties the clock, not age.
  expect(stream.clock.revealedAt(0)).toBeUndefined();
});

test("a finished text keeps its blocks only if it is the one that grew", () => {
  const stream = new MarkdownStream();
  const blocks = stream.read("one\n\ntwo\n\nthree\n");
  expect(stream.readFinished("one\n\ntwo\n\nthree")[0]).toEqual(blocks[0]);
  // The last known offset is 5, so a text of 2 characters cannot contain the finished block and is
  // cut afresh.
  expect(stream.readFinished("on")).toEqual([{ source: "on", start: 0 }]);
});
