/*
 * Puts together the map by which a parsed text is drawn. Fixed components come first, then the
 * optional ones, then the caller's, and links last, since they pass through the mention renderer
 * whoever shows them.
 */
import type { MarkdownComponents } from "./markdown-block.tsx";
import { MarkdownBlockquote } from "./markdown-blockquote.tsx";
import { MarkdownCode } from "./markdown-code.tsx";
import { MARKDOWN_HEADINGS } from "./markdown-headings.tsx";
import { MarkdownImage } from "./markdown-image.tsx";
import { MarkdownLink } from "./markdown-link.tsx";
import { MarkdownDataCell, MarkdownHeaderCell, MarkdownTable } from "./markdown-table.tsx";
import {
  MarkdownListItem,
  MarkdownOrderedList,
  MarkdownParagraph,
  MarkdownRule,
  MarkdownUnorderedList,
} from "./markdown-text.tsx";
import { createMentionLinkRenderer } from "./mention-link.tsx";

/**
 * Both are made once, outside the function: a new component for each map would make React mount
 * the links anew.
 */
const PlainLink = createMentionLinkRenderer();
const StandardLink = createMentionLinkRenderer(MarkdownLink);

/** Which component shows which element. The caller's come before ours, but mentions stay mentions. */
export function createMarkdownElements({
  components,
  includeStandard,
  includeHeadings,
}: {
  components?: MarkdownComponents;
  /**
   * Decides on two things: the paragraphs, and which link is used when the caller has none.
   */
  includeStandard: boolean;
  includeHeadings: boolean;
}): MarkdownComponents {
  // Later keys win, and spreading false adds nothing. A caller's "p" replaces MarkdownParagraph,
  // but a caller's "a" is wrapped instead, because that key stands after the spread.
  return {
    code: MarkdownCode,
    img: MarkdownImage,
    ul: MarkdownUnorderedList,
    ol: MarkdownOrderedList,
    li: MarkdownListItem,
    hr: MarkdownRule,
    table: MarkdownTable,
    th: MarkdownHeaderCell,
    td: MarkdownDataCell,
    blockquote: MarkdownBlockquote,
    ...(includeStandard && { p: MarkdownParagraph }),
    ...(includeHeadings && MARKDOWN_HEADINGS),
    ...components,
    a: components?.a
      ? createMentionLinkRenderer(components.a)
      : includeStandard
        ? StandardLink
        : PlainLink,
  };
}
