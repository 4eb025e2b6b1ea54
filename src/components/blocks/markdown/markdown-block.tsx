import { toJsxRuntime } from "hast-util-to-jsx-runtime";
import { type ComponentType, type JSX, memo } from "react";
import { Fragment, jsx, jsxs } from "react/jsx-runtime";
import { type MarkdownReferences, parseMarkdown } from "./parse-markdown.ts";
import { PlainText } from "#/components/shared/plain-text.tsx";
import type { StreamRevealClock } from "./stream-reveal-clock.ts";
import { streamWordFadePlugin } from "./stream-word-fade.ts";

export type MarkdownComponents = {
  [Element in keyof JSX.IntrinsicElements]?: ComponentType<JSX.IntrinsicElements[Element]>;
};

/** A single block of this length is no text that someone wrote, and would hold up the page. */
const LONGEST_BLOCK = 100_000;

/** Each word that may fade in is an element of its own: in a longer block there are too many. */
const LONGEST_FADING_BLOCK = 10_000;

type MarkdownBlockProps = {
  source: string;
  /** Where the block begins in the whole text. */
  start: number;
  components: MarkdownComponents;
  allowHtml: boolean;
  references?: MarkdownReferences;
  /** Given while the text streams in. */
  clock?: StreamRevealClock;
};

/** A part of a Markdown text that is parsed and shown on its own. */
export const MarkdownBlock = memo(function MarkdownBlock({
  source,
  start,
  components,
  allowHtml,
  references,
  clock,
}: MarkdownBlockProps) {
  if (source.length > LONGEST_BLOCK) return <PlainText text={source} />;
  const tree = parseMarkdown(source, { allowHtml, references });
  if (clock && source.length <= LONGEST_FADING_BLOCK) {
    streamWordFadePlugin({ clock, blockStart: start, source })(tree);
  }
  return toJsxRuntime(tree, { Fragment, jsx, jsxs, components, ignoreInvalidStyle: true });
});
