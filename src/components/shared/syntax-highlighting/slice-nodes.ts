/*
 * Cuts a tree of tokens by text positions, copying the elements it keeps so that the nodes passed
 * in stay unchanged.
 */
import type { SyntaxNode } from "./highlight-code.ts";

function getLength(node: SyntaxNode): number {
  if (node.type === "text") return node.value.length;
  return node.children.reduce((length, child) => length + getLength(child), 0);
}

/** The part of highlighted code from one letter to another. */
export function sliceNodes(nodes: readonly SyntaxNode[], start: number, end: number): SyntaxNode[] {
  const slice: SyntaxNode[] = [];
  let offset = 0;
  for (const node of nodes) {
    if (offset >= end) break;
    const length = getLength(node);
    if (offset + length > start) {
      // Positions become relative to the node: for one at offset 6, a range of 8 to 20 becomes 2
      // to 14.
      const [from, to] = [Math.max(start - offset, 0), end - offset];
      slice.push(
        node.type === "text"
          ? { type: "text", value: node.value.slice(from, to) }
          : { ...node, children: sliceNodes(node.children, from, to) },
      );
    }
    offset += length;
  }
  return slice;
}
