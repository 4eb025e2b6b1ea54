import { diff, presentableDiff } from "@codemirror/merge";

/** A range that changed: from and to in the first text, then in the second. */
export type ChangedRange = readonly [fromA: number, toA: number, fromB: number, toB: number];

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
export function compareTexts({ original, modified }: TextPair): ChangedRange[] {
  const linesA = original.split("\n");
  const linesB = modified.split("\n");
  const startsA = findStarts(linesA);
  const startsB = findStarts(linesB);
  const ranges: ChangedRange[] = [];
  let nextA = 0;
  let nextB = 0;

  function addChangeBefore(lineA: number, lineB: number) {
    if (lineA > nextA || lineB > nextB) {
      let fromA = startsA[nextA] ?? 0;
      let fromB = startsB[nextB] ?? 0;
      if (fromA > original.length || fromB > modified.length) {
        // Lines were added or taken away at the end, and with them the break before them.
        fromA -= 1;
        fromB -= 1;
      }
      const toA = Math.min(startsA[lineA] ?? 0, original.length);
      const toB = Math.min(startsB[lineB] ?? 0, modified.length);
      ranges.push(...refine(original, modified, [fromA, toA, fromB, toB]));
    }
    nextA = lineA + 1;
    nextB = lineB + 1;
  }
  for (const [lineA, lineB] of matchLines(linesA, linesB)) addChangeBefore(lineA, lineB);
  addChangeBefore(linesA.length, linesB.length);
  return ranges;
}

/** Where each line begins, and where one after the last would. */
function findStarts(lines: readonly string[]): number[] {
  const starts = [0];
  let position = 0;
  for (const line of lines) {
    position += line.length + 1;
    starts.push(position);
  }
  return starts;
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

/** The words that changed within the lines. */
function refine(original: string, modified: string, range: ChangedRange): ChangedRange[] {
  const [fromA, toA, fromB, toB] = range;
  const isOneSided = fromA === toA || fromB === toB;
  if (isOneSided || toA - fromA + toB - fromB > MAX_REFINED_LENGTH) return [range];
  const changes = presentableDiff(original.slice(fromA, toA), modified.slice(fromB, toB));
  return changes.map((change) => [
    fromA + change.fromA,
    fromA + change.toA,
    fromB + change.fromB,
    fromB + change.toB,
  ]);
}
