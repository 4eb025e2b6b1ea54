import createMarkdownIt, { type MarkdownIt } from "markdown-it";
import { markdownAlertsPlugin } from "./markdown-alerts.ts";

/** Turns the "[ ]" at the start of a list item into a check box. */
function taskListPlugin(markdown: MarkdownIt): void {
  markdown.core.ruler.after("inline", "task-list", ({ tokens, Token }) => {
    for (const [index, { children }] of tokens.entries()) {
      const text = children?.[0];
      const mark = text?.type === "text" ? /^\[([ x])\](?=\s)/i.exec(text.content) : null;
      if (!children || !text || !mark || tokens[index - 2]?.type !== "list_item_open") continue;
      text.content = text.content.slice(mark[0].length);
      const label = markdown.utils.escapeHtml(
        children
          .map(({ content }) => content)
          .join("")
          .trim(),
      );
      const state = mark[1] === " " ? "" : " checked";
      const box = new Token("html_inline", "", 0);
      box.content = `<input type="checkbox" aria-label="${label}" disabled${state}>`;
      children.unshift(box);
    }
  });
}

/** Columns are aligned with an attribute: the sanitiser lets no styles through. */
function tableAlignmentPlugin(markdown: MarkdownIt): void {
  markdown.core.ruler.push("table-alignment", ({ tokens }) => {
    for (const token of tokens) {
      const [, side] = /^text-align:(\w+)$/.exec(String(token.attrGet("style"))) ?? [];
      if (side) token.attrSet("align", side);
    }
  });
}

function createParser(html: boolean): MarkdownIt {
  const parser = new createMarkdownIt({ html, linkify: true, breaks: true });
  // Without a scheme "README.md" would be an address in Moldova.
  parser.linkify.set({ fuzzyLink: false });
  // The sanitiser judges addresses. The parser would show the whole link as it is written.
  parser.validateLink = () => true;
  // It knows schemes in small letters only, and takes the address away from all others.
  const normalizeLink = parser.normalizeLink.bind(parser);
  parser.normalizeLink = (address) =>
    normalizeLink(address).replace(/^[a-z][a-z\d+.-]*:/i, (scheme) => scheme.toLowerCase());
  return parser.use(markdownAlertsPlugin).use(taskListPlugin).use(tableAlignmentPlugin);
}

export const htmlParser: MarkdownIt = createParser(true);
export const plainParser: MarkdownIt = createParser(false);
