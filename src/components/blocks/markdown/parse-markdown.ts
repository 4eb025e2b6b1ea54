import type { Root } from "hast";
import { fromDom } from "hast-util-from-dom";
import { sanitize } from "hast-util-sanitize";
import type { Env } from "markdown-it";
import { htmlParser, plainParser } from "./markdown-parser.ts";
import { MARKDOWN_SANITIZE_SCHEMA } from "./markdown-sanitize-schema.ts";

/** No one writes elements this deep on purpose, and browsers lay them out very slowly. */
const TOO_DEEP = Array(60).fill("*").join(" > ");

export type MarkdownReferences = Env["references"];

type ParseOptions = { allowHtml: boolean; references?: MarkdownReferences };

/** Inside a template nothing runs and nothing is loaded. */
function renderTemplate(source: string, { allowHtml, references }: ParseOptions) {
  const parser = allowHtml ? htmlParser : plainParser;
  const template = document.createElement("template");
  template.innerHTML = parser.render(source, { references: { ...references } }).trimEnd();
  return template;
}

/** The words of a Markdown text, to be read out. */
export const getMarkdownText = (source: string): string =>
  renderTemplate(source, { allowHtml: true }).content.textContent;

/** The elements of a Markdown text, without any that could do harm. */
export function parseMarkdown(source: string, options: ParseOptions): Root {
  const template = renderTemplate(source, options);
  for (const element of template.content.querySelectorAll(TOO_DEEP)) {
    if (template.content.contains(element)) element.replaceWith(element.textContent);
  }
  return sanitize(fromDom(template.content), MARKDOWN_SANITIZE_SCHEMA) as Root;
}

/** The link definitions of a text, which count in all of its blocks. */
export function findReferences(text: string): MarkdownReferences {
  if (!/^ {0,3}\[[^\]\n]+\]:/m.test(text)) return undefined;
  const env: Env = {};
  plainParser.block.parse(text, plainParser, env, []);
  return env.references;
}
