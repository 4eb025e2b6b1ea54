/*
 * Feeds untidy paths to the tree builder and checks the order, nesting and levels of the rows
 * listed from it.
 */
import { expect, test } from "vitest";
import { buildFileTree, listRows } from "./file-tree.ts";

test("folders come before files, and hold what lies in them", () => {
  // "//" shrinks to the empty root path, so it adds no row.
  const root = buildFileTree(["b.txt", "a", "/z//deep/x", "Z.txt", "a/b", "z/y", "//"]);
  const rows = listRows(root, new Set(["a", "z", "b.txt"]));
  expect(
    rows.map(({ node, level }) => `${level} ${node.path}${node.isDirectory ? "/" : ""}`),
  ).toEqual(["0 a/", "1 a/b", "0 z/", "1 z/deep/", "1 z/y", "0 b.txt", "0 Z.txt"]);
});
