const MARK = " (branch)";

export const nameBranch = (title: string): string => title + MARK;

/** The title of the original, and what tells a branch of it, or a branch of that, from the others. */
export function splitBranchTitle(title: string): { original: string; marks: string } {
  let end = title.length;
  while (end > MARK.length && title.endsWith(MARK, end)) end -= MARK.length;
  return { original: title.slice(0, end), marks: title.slice(end) };
}
