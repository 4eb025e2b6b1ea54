// Folders of the machine that runs the agent server, which may be of any system.

const DRIVE = /^[a-z]:$/i;

/** Where a path begins with a slash, a backslash is a letter like any other. */
const getSeparators = (path: string) => (path.startsWith("/") ? ["/"] : ["/", "\\"]);

function findLastSeparator(path: string): number {
  return Math.max(...getSeparators(path).map((separator) => path.lastIndexOf(separator)));
}

/** Without separators at the end, but for a root, which is none without. */
export function normalizeFolderPath(path: string): string {
  const separators = getSeparators(path);
  let end = path.length;
  while (end > 0 && separators.includes(path.charAt(end - 1))) end -= 1;
  const folder = path.slice(0, end);
  if (DRIVE.test(folder)) return folder + (path.charAt(end) === "/" ? "/" : "\\");
  return folder || path.slice(0, 1);
}

/** Null for a root. */
export function parentFolderPath(path: string): string | null {
  const folder = normalizeFolderPath(path);
  const end = findLastSeparator(folder);
  if (end === -1 || end === folder.length - 1) return null;
  const parent = folder.slice(0, end);
  return parent === "" || DRIVE.test(parent) ? folder.slice(0, end + 1) : parent;
}

export function folderDisplayName(path: string): string {
  const folder = normalizeFolderPath(path);
  return folder.slice(findLastSeparator(folder) + 1) || folder || "/";
}
