export type DiffLine = { type: "add" | "del" | "ctx"; text: string };

const CONTEXT_LINES = 3;
/** Finding the common lines takes a table of old times new lines. Larger ones would hold up the page. */
const MAX_TABLE_CELLS = 250_000;

const mark = (type: DiffLine["type"], lines: string[]): DiffLine[] =>
  lines.map((text) => ({ type, text }));

/** The changed lines, with up to three unchanged ones before and after. */
export function computeLineDiff(oldText: string, newText: string): DiffLine[] {
  const oldLines = oldText.split("\n");
  const newLines = newText.split("\n");
  const shorter = Math.min(oldLines.length, newLines.length);
  let start = 0;
  while (start < shorter && oldLines[start] === newLines[start]) start++;
  let oldEnd = oldLines.length;
  let newEnd = newLines.length;
  while (oldEnd > start && newEnd > start && oldLines[oldEnd - 1] === newLines[newEnd - 1]) {
    oldEnd--;
    newEnd--;
  }
  if (oldEnd === start && newEnd === start) return [];
  return [
    ...mark("ctx", oldLines.slice(Math.max(0, start - CONTEXT_LINES), start)),
    ...diffLinesLcs(oldLines.slice(start, oldEnd), newLines.slice(start, newEnd)),
    ...mark("ctx", oldLines.slice(oldEnd, oldEnd + CONTEXT_LINES)),
  ];
}

/** Keeps the longest common sequence of lines. Where two are as long, lines go before others come. */
function diffLinesLcs(oldLines: string[], newLines: string[]): DiffLine[] {
  const width = newLines.length + 1;
  if (oldLines.length * newLines.length > MAX_TABLE_CELLS) {
    return [...mark("del", oldLines), ...mark("add", newLines)];
  }
  // At [i * width + j]: how many lines the rests from i and from j have in common.
  const common = new Uint32Array((oldLines.length + 1) * width);
  const get = (i: number, j: number) => common[i * width + j] ?? 0;
  for (let i = oldLines.length - 1; i >= 0; i--) {
    for (let j = newLines.length - 1; j >= 0; j--) {
      common[i * width + j] =
        oldLines[i] === newLines[j]
          ? get(i + 1, j + 1) + 1
          : Math.max(get(i + 1, j), get(i, j + 1));
    }
  }

  const diff: DiffLine[] = [];
  let i = 0;
  let j = 0;
  while (i < oldLines.length && j < newLines.length) {
    const [oldLine = "", newLine = ""] = [oldLines[i], newLines[j]];
    if (oldLine === newLine) {
      diff.push({ type: "ctx", text: oldLine });
      i++;
      j++;
    } else if (get(i + 1, j) >= get(i, j + 1)) {
      diff.push({ type: "del", text: oldLine });
      i++;
    } else {
      diff.push({ type: "add", text: newLine });
      j++;
    }
  }
  return [...diff, ...mark("del", oldLines.slice(i)), ...mark("add", newLines.slice(j))];
}
