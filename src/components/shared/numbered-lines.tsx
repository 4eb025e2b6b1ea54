import { useMemo } from "react";

const BLOCK_LINES = 100;
const LINE_HEIGHT_REM = 1.25;

type Block = { firstLine: number; lineCount: number; text: string };

/** In letters of a fixed width, of which others than Latin ones take two. */
function measureLine(line: string): number {
  if (/^[ -~]*$/.test(line)) return line.length;
  return line.replaceAll("\t", " ".repeat(8)).replaceAll(/[^\0-\xFF]/g, "  ").length;
}

function cutIntoBlocks(text: string): { blocks: Block[]; width: number } {
  const lines = text.split("\n");
  const blocks: Block[] = [];
  let width = 0;
  for (let start = 0; start < lines.length; start += BLOCK_LINES) {
    const blockLines = lines.slice(start, start + BLOCK_LINES);
    for (const line of blockLines) width = Math.max(width, measureLine(line));
    blocks.push({
      firstLine: start + 1,
      lineCount: blockLines.length,
      text: blockLines.join("\n"),
    });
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
