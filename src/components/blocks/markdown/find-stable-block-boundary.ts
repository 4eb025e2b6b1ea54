import MarkdownIt, { type Token } from "markdown-it";

const parser = new MarkdownIt("commonmark");

/**
 * Past this length a tail is cut even where a later part may need an earlier one: reading it again
 * with every word that arrives would hold up the page.
 */
const LONGEST_TAIL = 16_000;

const VOID_ELEMENTS = new Set(
  "area base br col embed hr img input link meta source track wbr".split(" "),
);

/** How many more elements a piece of HTML opens than it closes. */
function countOpened(html: string): number {
  let opened = 0;
  for (const [, slash, name = ""] of html.matchAll(/<(\/?)([a-z][\w-]*)[^<>]*>/gi)) {
    if (!VOID_ELEMENTS.has(name.toLowerCase())) opened += slash ? -1 : 1;
  }
  return opened;
}

/**
 * The offset, at or after `from`, up to which the text consists of blocks that no later text can
 * change. The last two blocks may still grow, and a cut needs a blank line.
 */
export function findStableBlockBoundary(text: string, from: number): number {
  const tail = text.slice(from);
  const isLong = tail.length > LONGEST_TAIL;
  const lines = tail.split("\n");
  const tokens: Token[] = [];
  parser.block.parse(tail, parser, {}, tokens);
  const blocks = tokens.filter(({ level, nesting }) => level === 0 && nesting >= 0);

  let boundary = from;
  let offset = from;
  let line = 0;
  let openElements = 0;
  for (const { type, map, content } of blocks.slice(0, -1)) {
    const start = map?.[0] ?? 0;
    for (; line < start; line += 1) offset += (lines[line]?.length ?? 0) + 1;
    const followsBlankLine = !lines[start - 1]?.trim();
    if (followsBlankLine && (openElements === 0 || isLong)) boundary = offset;
    // What follows a link definition may refer to it.
    if (type === "reference_definition" && !isLong) break;
    if (type === "html_block") openElements = Math.max(0, openElements + countOpened(content));
  }
  return boundary;
}
