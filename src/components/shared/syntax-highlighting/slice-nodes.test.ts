/*
 * Checks sliceNodes against the plain slice of the same text, for every possible range.
 */
import { expect, test } from "vitest";
import { highlightCode, type SyntaxNode } from "./highlight-code.ts";
import { sliceNodes } from "./slice-nodes.ts";

const toText = (nodes: SyntaxNode[]): string =>
  nodes.map((node) => (node.type === "text" ? node.value : toText(node.children))).join("");

test("a part of highlighted code keeps its letters and their looks", () => {
  // The template string holds an expression and line breaks, so that many cuts fall inside nested
  // tokens.
  const code = "const a = `one\n${b + 1}\ntwo`; // end";
  const nodes = highlightCode(code, "typescript") ?? [];
  for (let start = 0; start <= code.length; start++) {
    for (let end = start; end <= code.length; end++) {
      expect(toText(sliceNodes(nodes, start, end))).toBe(code.slice(start, end));
    }
  }
  // Letters 2 to 4 are the "ns" of "const".
  expect(sliceNodes(nodes, 2, 4)).toEqual([
    expect.objectContaining({ properties: { className: ["token", "keyword"] } }),
  ]);
});
