/**
 * Gives the lines of an edited text, which end in "\n", the ends that they had in the old one. New
 * lines end like those in whose place they stand, or like the one before.
 */
export function keepLineEnds(old: string, edited: string): string {
  const ends = old.match(/\r?\n/g) ?? [];
  const oldLines = old.split(/\r?\n/);
  const lines = edited.split("\n");
  const shorter = Math.min(oldLines.length, lines.length);
  let before = 0;
  while (before < shorter && lines[before] === oldLines[before]) before += 1;
  let after = 0;
  while (after < shorter - before && lines.at(-1 - after) === oldLines.at(-1 - after)) after += 1;

  const growth = lines.length - oldLines.length;
  let end = ends[0] ?? "\n";
  return lines
    .map((line, index) => {
      if (index === lines.length - 1) return line;
      // What follows the changed text was left, and with it the end of its last line.
      const isLeft = index >= lines.length - after - 1;
      if (isLeft) end = ends[index - growth] ?? end;
      else if (index < oldLines.length - after) end = ends[index] ?? end;
      return line + end;
    })
    .join("");
}
