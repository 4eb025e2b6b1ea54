import { useMemo } from "react";

const BLOCK_LINES = 100;
const LINE_HEIGHT_REM = 1.25;

type Block = { firstLine: number; lineCount: number; text: string };

/** Where the lines begin, and behind them where the next one would. */
function findLines(text: string): number[] {
  const starts = [0];
  for (let end = text.indexOf("\n"); end !== -1; end = text.indexOf("\n", end + 1)) {
    starts.push(end + 1);
  }
  return [...starts, text.length + 1];
}

/** In letters of a fixed width, of which others than Latin ones take two. */
function measureLines(text: string): number {
  const letters = /^[\n -~]*$/.test(text)
    ? text
    : text.replaceAll("\t", " ".repeat(8)).replaceAll(/[^\0-\xFF]/g, "  ");
  return Math.max(...letters.split("\n").map((line) => line.length));
}

function cutIntoBlocks(text: string): { blocks: Block[]; width: number } {
  const starts = findLines(text);
  const lineCount = starts.length - 1;
  const blocks: Block[] = [];
  let width = 0;
  for (let first = 0; first < lineCount; first += BLOCK_LINES) {
    const last = Math.min(first + BLOCK_LINES, lineCount);
    const blockText = text.slice(starts[first], (starts[last] ?? 0) - 1);
    width = Math.max(width, measureLines(blockText));
    blocks.push({ firstLine: first + 1, lineCount: last - first, text: blockText });
  }
  return { blocks, width };
}

/** Code of any length, with the numbers of its lines. The browser lays out only the blocks in view. */
export function NumberedLines({ text }: { text: string }) {
  const { blocks, width } = useMemo(() => cutIntoBlocks(text), [text]);
  const last = blocks.at(-1);
  const numberWidth = String((last?.firstLine ?? 1) + BLOCK_LINES).length;
  return (
    // What is not laid out has no width of its own, and would be cut off at that of the view.
    <div className="min-w-full py-4" style={{ width: `calc(${width + numberWidth}ch + 4rem)` }}>
      {blocks.map(({ firstLine, lineCount, text: content }) => (
        <div
          key={firstLine}
          className="flex gap-4 px-4 [content-visibility:auto]"
          style={{ containIntrinsicHeight: `${lineCount * LINE_HEIGHT_REM}rem` }}
        >
          <span
            aria-hidden
            className="text-border shrink-0 text-end whitespace-pre select-none"
            style={{ minWidth: `${numberWidth}ch` }}
          >
            {Array.from({ length: lineCount }, (_, index) => firstLine + index).join("\n")}
          </span>
          <code className="whitespace-pre">{content}</code>
        </div>
      ))}
    </div>
  );
}
