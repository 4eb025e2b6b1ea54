import type { SyntaxNode } from "#/components/shared/syntax-highlighting/highlight-code.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import type { ChangedWords } from "./compare-texts.ts";

/** A piece of a line that looks the same from its first letter to its last. */
export type LinePiece = { text: string; className: string; isChanged: boolean };

/** The highlighter's names of the tokens that have a look of their own. Others look as what they stand in. */
const TOKEN_LOOKS = Object.fromEntries(
  [
    [
      "comment prolog doctype cdata",
      "text-(--diff-editor-comment) [font-style:var(--diff-editor-comment-style)]",
    ],
    [
      "keyword atrule tag boolean null nil title important",
      "text-(--diff-editor-keyword) [font-weight:var(--diff-editor-keyword-weight)]",
    ],
    ["string char regex attr-value url", "text-(--diff-editor-string)"],
    ["number unit hexcode", "text-(--diff-editor-number)"],
    ["class-name builtin namespace", "text-(--diff-editor-type)"],
    ["punctuation operator", "text-(--diff-editor-delimiter)"],
    ["attr-name interpolation", "text-(--diff-editor-text)"],
  ].flatMap(([names = "", look = ""]) => names.split(" ").map((name) => [name, look])),
);

/** Highlighted code, line by line. */
export function cutIntoLines(nodes: readonly SyntaxNode[]): LinePiece[][] {
  const lines: LinePiece[][] = [[]];
  function add(node: SyntaxNode, className: string): void {
    if (node.type === "text") {
      for (const [index, text] of node.value.split("\n").entries()) {
        if (index > 0) lines.push([]);
        if (text !== "") lines.at(-1)?.push({ text, className, isChanged: false });
      }
      return;
    }
    const looks = node.properties.className.map((name) => getOwn(TOKEN_LOOKS, name));
    const look = looks.findLast((one) => one !== undefined) ?? className;
    for (const child of node.children) add(child, look);
  }
  for (const node of nodes) add(node, "");
  return lines;
}

/** The same line, cut where its changed words begin and end. */
export function markWords(
  pieces: readonly LinePiece[],
  words: readonly ChangedWords[],
): LinePiece[] {
  const places = words.flatMap(({ from, to }) => [from, to]);
  let start = 0;
  return pieces.flatMap((piece) => {
    const end = start + piece.text.length;
    const cuts = [start, ...places.filter((place) => place > start && place < end), end];
    const parts = cuts.slice(1).map((cut, index) => {
      const from = cuts[index] ?? start;
      return {
        ...piece,
        text: piece.text.slice(from - start, cut - start),
        isChanged: words.some((word) => word.from <= from && cut <= word.to),
      };
    });
    start = end;
    return parts;
  });
}
