import { diff, presentableDiff } from "@codemirror/merge";

/** A run of lines that changed: from one up to another in the first text, then in the second. */
export type ChangedLines = { a: number; aEnd: number; b: number; bEnd: number };

/** What changed within a line, from one letter up to another. */
export type ChangedWords = { line: number; from: number; to: number };

export type Comparison = {
  changes: ChangedLines[];
  removedWords: ChangedWords[];
  insertedWords: ChangedWords[];
};

export type TextPair = { original: string; modified: string };

/** After this the comparison of lines goes on less exactly. */
const TIME_LIMIT_MS = 1000;

/** Words are compared only where few lines changed in a row; a rewritten part has none in common. */
const MAX_REFINED_LENGTH = 5000;

/** Half of a character can't stand alone. */
const FIRST_SURROGATE = 0xd800;
const SURROGATES = 0x800;
const CHARACTERS = 0x10000 - SURROGATES;

/**
 * What changed from one text to the other. The library compares letters, for which a long text has too
 * many: it would call all of it changed. So each line becomes a letter first.
 */
export function compareTexts({ original, modified }: TextPair): Comparison {
  const linesA = original.split("\n");
  const linesB = modified.split("\n");
  const comparison: Comparison = { changes: [], removedWords: [], insertedWords: [] };
  let a = 0;
  let b = 0;
  const matches = matchLines(linesA, linesB);
  matches.push([linesA.length, linesB.length]);
  for (const [aEnd, bEnd] of matches) {
    if (aEnd > a || bEnd > b) {
      const change = { a, aEnd, b, bEnd };
      comparison.changes.push(change);
      compareWords(linesA, linesB, change, comparison);
    }
    a = aEnd + 1;
    b = bEnd + 1;
  }
  return comparison;
}

/** The numbers of the lines that stayed, in each text. */
function matchLines(linesA: readonly string[], linesB: readonly string[]): [number, number][] {
  const inB = new Set(linesB);
  const letters = new Map<string, string>();
  for (const line of linesA) {
    if (!inB.has(line) || letters.has(line)) continue;
    const number = letters.size % CHARACTERS;
    const code = number < FIRST_SURROGATE ? number : number + SURROGATES;
    letters.set(line, String.fromCharCode(code));
  }
  const spell = (lines: readonly string[]) => {
    const indexes = lines.flatMap((line, index) => (letters.has(line) ? [index] : []));
    return { indexes, word: indexes.map((index) => letters.get(lines[index] ?? "")).join("") };
  };
  const a = spell(linesA);
  const b = spell(linesB);

  const matches: [number, number][] = [];
  let nextA = 0;
  let nextB = 0;
  const addMatchesBefore = (end: number) => {
    for (; nextA < end; nextA += 1, nextB += 1) {
      const lineA = a.indexes[nextA] ?? 0;
      const lineB = b.indexes[nextB] ?? 0;
      // In a very long text several lines share a letter.
      if (linesA[lineA] === linesB[lineB]) matches.push([lineA, lineB]);
    }
  };
  for (const { fromA, toA, toB } of diff(a.word, b.word, { timeout: TIME_LIMIT_MS })) {
    addMatchesBefore(fromA);
    nextA = toA;
    nextB = toB;
  }
  addMatchesBefore(a.indexes.length);
  return matches;
}

function compareWords(
  linesA: readonly string[],
  linesB: readonly string[],
  { a, aEnd, b, bEnd }: ChangedLines,
  { removedWords, insertedWords }: Comparison,
): void {
  if (a === aEnd || b === bEnd) return;
  const before = linesA.slice(a, aEnd).join("\n");
  const after = linesB.slice(b, bEnd).join("\n");
  if (before.length + after.length > MAX_REFINED_LENGTH) return;
  for (const { fromA, toA, fromB, toB } of presentableDiff(before, after)) {
    removedWords.push(...cutAtBreaks(before, a, fromA, toA));
    insertedWords.push(...cutAtBreaks(after, b, fromB, toB));
  }
}

/** A range of a text as its lines have it, of which the first has this number. */
function cutAtBreaks(text: string, firstLine: number, from: number, to: number): ChangedWords[] {
  const words: ChangedWords[] = [];
  let start = 0;
  for (const [index, line] of text.split("\n").entries()) {
    const cut = { from: Math.max(from - start, 0), to: Math.min(to - start, line.length) };
    if (cut.from < cut.to) words.push({ line: firstLine + index, ...cut });
    start += line.length + 1;
  }
  return words;
}
