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

/** Keeps "[^1]: word" in the text. The parser would take it for the definition of a link. */
function footnotePlugin({ block: { ruler } }: MarkdownIt): void {
  const readParagraph = ruler.getRules("").at(-1);
  ruler.before("reference", "footnote", (state, line, endLine, silent) => {
    const start = (state.bMarks[line] ?? 0) + (state.tShift[line] ?? 0);
    return (
      state.src.startsWith("[^", start) && readParagraph?.(state, line, endLine, silent) === true
    );
  });
}

/** Marks single tildes until each has found its partner: two of them form another mark. */
const SINGLE_TILDE = -1;
const TILDE = 126;

/** Strikes "~word~" through like "~~word~~", but leaves "5~10 or 20~30" alone. */
function singleTildePlugin({ inline }: MarkdownIt): void {
  inline.ruler.before("strikethrough", "single-tilde", (state, silent) => {
    if (silent || state.src.charCodeAt(state.pos) !== TILDE) return false;
    const { length, can_open: open, can_close: close } = state.scanDelims(state.pos, false);
    if (length !== 1) return false;
    state.push("text", "", 0).content = "~";
    const token = state.tokens.length - 1;
    state.delimiters.push({ marker: SINGLE_TILDE, length: 0, token, end: -1, open, close });
    state.pos += 1;
    return true;
  });
  inline.ruler2.after("balance_pairs", "single-tilde", ({ delimiters, tokens_meta }) => {
    const all = [delimiters, ...tokens_meta.map((meta) => meta?.delimiters ?? [])].flat();
    for (const mark of all) if (mark.marker === SINGLE_TILDE) mark.marker = TILDE;
  });
}

/**
 * Links "www.example.com". Other addresses without a scheme stay text: "README.md" would be one in
 * Moldova.
 */
function wwwLinkPlugin({ linkify }: MarkdownIt): void {
  linkify.set({ fuzzyLink: false });
  const scheme = "http:";
  linkify.add("www.", {
    validate(text, end) {
      const start = end - "www.".length;
      const isInsidePath = /[/\\.:@=-]/.test(text.charAt(start - 1));
      const isFileName = !/^[^\s.]+\.\w/.test(text.slice(end));
      if (isInsidePath || isFileName) return 0;
      const address = `${scheme}//${text.slice(start)}`;
      return Math.max(0, linkify.testSchemaAt(address, scheme, scheme.length) - "//www.".length);
    },
    normalize(match) {
      match.url = `${scheme}//${match.url}`;
    },
  });
}

function createParser(html: boolean): MarkdownIt {
  const parser = new createMarkdownIt({ html, linkify: true, breaks: true });
  // The sanitiser judges addresses. The parser would show the whole link as it is written.
  parser.validateLink = () => true;
  // It knows schemes in small letters only, and takes the address away from all others.
  const normalizeLink = parser.normalizeLink.bind(parser);
  parser.normalizeLink = (address) =>
    normalizeLink(address).replace(/^[a-z][a-z\d+.-]*:/i, (scheme) => scheme.toLowerCase());
  return parser
    .use(markdownAlertsPlugin)
    .use(taskListPlugin)
    .use(tableAlignmentPlugin)
    .use(footnotePlugin)
    .use(singleTildePlugin)
    .use(wwwLinkPlugin);
}

export const htmlParser: MarkdownIt = createParser(true);
export const plainParser: MarkdownIt = createParser(false);
