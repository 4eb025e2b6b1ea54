import type { Token } from "prismjs";
import { hooks, tokenize } from "./prism.ts";
import { findGrammar } from "./syntax-languages.ts";

/** The form in which the highlighter component takes coloured text. */
export type SyntaxNode =
  | { type: "text"; value: string }
  | {
      type: "element";
      tagName: "span";
      properties: { className: string[] };
      children: SyntaxNode[];
    };

/** Null when no grammar has that name. */
export function highlightCode(code: string, language: string): SyntaxNode[] | null {
  const grammar = findGrammar(language);
  if (!grammar) return null;
  // Template languages take their text apart in these hooks.
  const environment = { code, grammar, language, tokens: [] as (string | Token)[] };
  hooks.run("before-tokenize", environment);
  environment.tokens = tokenize(environment.code, environment.grammar);
  hooks.run("after-tokenize", environment);
  return environment.tokens.map(toNode);
}

function toNode(token: string | Token): SyntaxNode {
  if (typeof token === "string") return { type: "text", value: token };
  return {
    type: "element",
    tagName: "span",
    properties: { className: ["token", token.type, ...[token.alias ?? []].flat()] },
    children: [token.content].flat().map(toNode),
  };
}
