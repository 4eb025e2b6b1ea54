import { memo, type ReactNode, useEffect, useMemo, useRef, useState } from "react";
import { useColorTheme } from "#/hooks/page/use-color-theme.ts";
import { watchNearView } from "./near-view.ts";
import type { SyntaxNode } from "./syntax-highlighting/highlight-code.ts";
import { renderCodeTokens } from "./syntax-highlighting/render-code-tokens.tsx";
import { SYNTAX_STYLES } from "./syntax-highlighting/syntax-styles.ts";
import { MAX_COLORED_LENGTH, useBlockTokens } from "./syntax-highlighting/use-block-tokens.ts";

const LINE_HEIGHT_REM = 1.25;

/** A block is drawn in one go, which takes longer with colours. */
const getBlockLines = (text: string): number => (text.length > MAX_COLORED_LENGTH ? 500 : 25);

type Block = { firstLine: number; lineCount: number; start: number; end: number; text: string };

/** In letters of a fixed width, of which others than Latin ones take two. */
function measureLines(text: string): number {
  const letters = /^[\n -~]*$/.test(text)
    ? text
    : text.replaceAll("\t", " ".repeat(8)).replaceAll(/[^\0-\xFF]/g, "  ");
  return Math.max(...letters.split("\n").map((line) => line.length));
}

function cutIntoBlocks(text: string): { blocks: Block[]; width: number } {
  const blockLines = getBlockLines(text);
  const blocks: Block[] = [];
  let width = 0;
  let firstLine = 1;
  for (let start = 0; start <= text.length;) {
    let lineCount = 0;
    let end = start - 1;
    do {
      end = text.indexOf("\n", end + 1);
      lineCount += 1;
    } while (end !== -1 && lineCount < blockLines);
    if (end === -1) end = text.length;
    const blockText = text.slice(start, end);
    width = Math.max(width, measureLines(blockText));
    blocks.push({ firstLine, lineCount, start, end, text: blockText });
    firstLine += lineCount;
    start = end + 1;
  }
  return { blocks, width };
}

type CodeBlockProps = Pick<Block, "firstLine" | "lineCount" | "text"> & {
  tokens: string | undefined;
  /** Without one the lines have no numbers. */
  numberWidth?: number;
};

const CodeBlock = memo(function CodeBlock({
  firstLine,
  lineCount,
  text,
  tokens,
  numberWidth,
}: CodeBlockProps) {
  const ref = useRef<HTMLDivElement>(null);
  const [isNear, setIsNear] = useState(false);
  const hasColors = tokens !== undefined;
  useEffect(() => {
    if (!ref.current || !hasColors) return;
    return watchNearView(ref.current, {
      onNear: () => setIsNear(true),
      onFar: () => setIsNear(false),
    });
  }, [hasColors]);

  const style = SYNTAX_STYLES[useColorTheme()];
  let code: ReactNode = text;
  if (tokens && isNear) {
    const rows = JSON.parse(tokens) as SyntaxNode[];
    code = renderCodeTokens({ rows, stylesheet: style, useInlineStyles: true });
  }
  return (
    <div
      ref={ref}
      className="flex gap-4 px-4 [content-visibility:auto]"
      style={{ containIntrinsicHeight: `${lineCount * LINE_HEIGHT_REM}rem` }}
    >
      {numberWidth && (
        <span
          aria-hidden
          className="text-muted shrink-0 text-end whitespace-pre select-none"
          style={{ minWidth: `${numberWidth}ch` }}
        >
          {Array.from({ length: lineCount }, (_, index) => firstLine + index).join("\n")}
        </span>
      )}
      <code className="whitespace-pre" style={{ color: style['code[class*="language-"]']?.color }}>
        {code}
      </code>
    </div>
  );
});

/**
 * Code of any length, by default with the numbers of its lines. The browser lays out only the blocks in
 * view, and only those have colours, but all of them can be searched and selected.
 */
export function NumberedCode({
  text,
  language,
  hasNumbers = true,
}: {
  text: string;
  language?: string;
  hasNumbers?: boolean;
}) {
  const { blocks, width } = useMemo(() => cutIntoBlocks(text), [text]);
  const tokens = useBlockTokens(text, language, blocks);
  const last = blocks.at(-1);
  const numberWidth = last ? Math.max(2, String(last.firstLine + last.lineCount).length) : 2;
  return (
    // What is not laid out has no width of its own, and would be cut off at that of the view.
    <div className="min-w-full py-4" style={{ width: `calc(${width + numberWidth}ch + 4rem)` }}>
      {blocks.map((block, index) => (
        <CodeBlock
          key={block.firstLine}
          firstLine={block.firstLine}
          lineCount={block.lineCount}
          text={block.text}
          tokens={tokens?.[index]}
          numberWidth={hasNumbers ? numberWidth : undefined}
        />
      ))}
    </div>
  );
}
