import type { ChangedLines } from "./compare-texts.ts";

/** What stands side by side: the number of a line in each text, or null where it has none. */
export type DiffRow = { a: number | null; b: number | null; isChanged: boolean };

export type DiffPart =
  /** Rows that are drawn together. */
  | { kind: "rows"; rows: DiffRow[] }
  /** Lines that both texts have, and that the user can unfold. Its name is the first one's number. */
  | { kind: "fold"; firstLine: number; lineCount: number };

/** Lines around a change that tell where it is. */
const CONTEXT_LINES = 3;
const MIN_FOLDED_LINES = 4;
/** They are drawn in one go. */
const MAX_ROWS = 25;

type DiffLayout = {
  changes: readonly ChangedLines[];
  lineCountA: number;
  /** The first lines of the folds that are open; all, unless given. */
  openFolds?: ReadonlySet<number>;
  /** What went stands above what came, not beside it. */
  isOneColumn?: boolean;
};

/** Two texts from the top, without most of what they have in common. */
export function listDiffParts({
  changes,
  lineCountA,
  openFolds,
  isOneColumn = false,
}: DiffLayout): DiffPart[] {
  const parts: DiffPart[] = [];
  let rows: DiffRow[] = [];
  const addRow = (row: DiffRow) => {
    if (rows.length === 0) parts.push({ kind: "rows", rows });
    rows.push(row);
    if (rows.length === MAX_ROWS) rows = [];
  };

  function addCommonLines(a: number, aEnd: number, offsetB: number): void {
    const start = a === 0 ? 0 : a + CONTEXT_LINES;
    const end = aEnd === lineCountA ? aEnd : aEnd - CONTEXT_LINES;
    const isFolded = openFolds && !openFolds.has(start) && end - start >= MIN_FOLDED_LINES;
    const addLines = (from: number, to: number) => {
      for (let line = from; line < to; line += 1) {
        addRow({ a: line, b: line + offsetB, isChanged: false });
      }
    };
    if (!isFolded) return addLines(a, aEnd);
    addLines(a, start);
    parts.push({ kind: "fold", firstLine: start, lineCount: end - start });
    rows = [];
    addLines(end, aEnd);
  }

  let nextA = 0;
  let nextB = 0;
  for (const { a, aEnd, b, bEnd } of changes) {
    addCommonLines(nextA, a, nextB - nextA);
    const countA = aEnd - a;
    const countB = bEnd - b;
    const startB = isOneColumn ? countA : 0;
    for (let index = 0; index < Math.max(countA, startB + countB); index += 1) {
      const indexB = index - startB;
      addRow({
        a: index < countA ? a + index : null,
        b: indexB >= 0 && indexB < countB ? b + indexB : null,
        isChanged: true,
      });
    }
    nextA = aEnd;
    nextB = bEnd;
  }
  addCommonLines(nextA, lineCountA, nextB - nextA);
  return parts;
}
