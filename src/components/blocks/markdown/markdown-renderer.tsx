import { Fragment, memo, useMemo } from "react";
import { MarkdownBlock, type MarkdownComponents } from "./markdown-block.tsx";
import { createMarkdownElements } from "./markdown-elements.ts";
import { findReferences } from "./parse-markdown.ts";
import { useKeptHeight } from "./use-kept-height.ts";
import { useShownBlockCount } from "./use-shown-block-count.ts";
import { useStreamingBlocks } from "./use-streaming-blocks.ts";
import "./markdown.css";

type MarkdownRendererProps = {
  /** The Markdown text. */
  content?: string;
  /** The Markdown text, when there is no `content`. */
  children?: string;
  /** Renderers of single elements. Hand in a constant: with every new map all is rendered again. */
  components?: MarkdownComponents;
  /** Paragraphs with our spacing, and links that open a window of their own. */
  includeStandard?: boolean;
  includeHeadings?: boolean;
  /** Shows raw HTML as what it stands for, without what could do harm; else as it is written. */
  allowHtml?: boolean;
  /** The text is still growing. */
  streaming?: boolean;
};

export const MarkdownRenderer = memo(function MarkdownRenderer({
  content,
  children,
  components,
  includeStandard = false,
  includeHeadings = false,
  allowHtml = true,
  streaming = false,
}: MarkdownRendererProps) {
  const text = (content ?? children ?? "").replace(/\r\n?/g, "\n");
  const elements = useMemo(
    () => createMarkdownElements({ components, includeStandard, includeHeadings }),
    [components, includeStandard, includeHeadings],
  );
  const { blocks, clock } = useStreamingBlocks(text, streaming);
  const shownCount = useShownBlockCount(blocks);
  const isLong = !streaming && blocks.length > 1;
  const { ref, minHeight } = useKeptHeight(text, isLong, shownCount === blocks.length);
  const references = useMemo(
    () => (streaming ? undefined : findReferences(text)),
    [text, streaming],
  );

  return (
    // Raw HTML may carry any class: whatever it does stays inside this box.
    <div
      ref={ref}
      data-testid="markdown-renderer"
      className="markdown-renderer"
      style={{ minHeight }}
    >
      {blocks.slice(0, shownCount).map(({ source, start }, index) => (
        <Fragment key={start}>
          {index > 0 && "\n"}
          <MarkdownBlock
            source={source}
            start={start}
            components={elements}
            allowHtml={allowHtml}
            references={references}
            // The words of finished blocks have long faded in.
            clock={index === blocks.length - 1 ? clock : undefined}
          />
        </Fragment>
      ))}
    </div>
  );
});
