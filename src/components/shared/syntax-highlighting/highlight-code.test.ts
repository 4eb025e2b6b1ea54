/*
 * Checks highlightCode by folding its nodes into a short markup and comparing that with the
 * expected text.
 */
import { expect, it } from "vitest";
import { highlightCode, type SyntaxNode } from "./highlight-code.ts";

function describeNode(node: SyntaxNode): string {
  if (node.type === "text") return node.value;
  // The first class is always "token", so the second one is the token's type. Aliases are left
  // out.
  return `<${node.properties.className[1]}>${node.children.map(describeNode).join("")}</>`;
}

it.each([
  ["c++", "int a;", "<keyword>int</> a<punctuation>;</>"],
  ["tf", "a = true", "<property>a</> <punctuation>=</> <boolean>true</>"],
  ["console", "$ ls", "<command><shell-symbol>$</> <bash><function>ls</></></>"],
  ["tsx", "<b />", "<tag><tag><punctuation><</>b</> <punctuation>/></></>"],
  ["php", "<?php 1 ?>", "<php><delimiter><?php</> <number>1</> <delimiter>?></></>"],
])("colours %s", (language, code, tokens) => {
  expect(highlightCode(code, language)?.map(describeNode).join("")).toBe(tokens);
});

it("leaves alone what no grammar is for", () => {
  // Every object inherits "constructor", and "extend" is a function among the grammars: neither
  // may pass for a language.
  expect(["klingon", "constructor", "extend"].map((name) => highlightCode("a", name))).toEqual([
    null,
    null,
    null,
  ]);
});
