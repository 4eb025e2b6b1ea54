/*
 * Splits a text into lines and blocks, asks for the syntax tokens of the blocks, and hands back a
 * function that draws any range of lines. Until tokens arrive, lines are drawn plain, with their
 * changed words already marked. The result is memoized, so it changes only with the lines, tokens
 * or changed words.
 */
import { useMemo } from "react";
import type { SyntaxNode } from "#/components/shared/syntax-highlighting/highlight-code.ts";
import { useBlockTokens } from "#/components/shared/syntax-highlighting/use-block-tokens.ts";
import { cutIntoLines, type LinePiece, markWords } from "./color-lines.ts";
import type { ChangedWords } from "./compare-texts.ts";

/** Which of the two texts. */
export type DiffSide = "a" | "b";

export type DiffText = {
  lines: readonly string[];
  /** How the lines from one up to another are drawn. */
  drawLines: (start: number, end: number) => LinePiece[][];
};

/** Programs write such lines. Their tokens are too many for one block. */
const LONG_LINE = 10_000;

export const isLongLine = (line: string) => line.length > LONG_LINE;

/** Their tokens are read together. */
const BLOCK_LINES = 25;

function cutIntoBlocks(lines: readonly string[]) {
  const blocks: { start: number; end: number }[] = [];
  let start = 0;
  for (let index = 0; index < lines.length; index += BLOCK_LINES) {
    // The 1 stands for the line break. Lines "ab" and "c" add up to 5: the block ends at 4,
    // without its last break, and the next starts at 5.
    const length = lines
      .slice(index, index + BLOCK_LINES)
      .reduce((sum, line) => sum + line.length + 1, 0);
    blocks.push({ start, end: start + length - 1 });
    start += length;
  }
  return blocks;
}

/** One of the texts, with its colours as soon as they are known. */
export function useDiffText(
  text: string,
  language: string | undefined,
  changedWords: readonly ChangedWords[],
): DiffText {
  const lines = useMemo(() => text.split("\n"), [text]);
  const blocks = useMemo(() => cutIntoBlocks(lines), [lines]);
  const hasLongLine = useMemo(() => lines.some(isLongLine), [lines]);
  // One long line is enough to leave the whole text without colours.
  const tokens = useBlockTokens(text, hasLongLine ? undefined : language, blocks);
  const words = useMemo(() => {
    const byLine = new Map<number, ChangedWords[]>();
    for (const word of changedWords) {
      byLine.set(word.line, [...(byLine.get(word.line) ?? []), word]);
    }
    return byLine;
  }, [changedWords]);
  return useMemo(
    () => ({
      lines,
      drawLines(start, end) {
        const firstBlock = Math.floor(start / BLOCK_LINES);
        const colored = tokens
          ?.slice(firstBlock, Math.ceil(end / BLOCK_LINES))
          .flatMap((block) => cutIntoLines(JSON.parse(block) as SyntaxNode[]));
        return lines.slice(start, end).map((line, index) => {
          const pieces = colored?.[start + index - firstBlock * BLOCK_LINES] ?? [
            { text: line, className: "", isChanged: false },
          ];
          return markWords(pieces, words.get(start + index) ?? []);
        });
      },
    }),
    [lines, tokens, words],
  );
}
