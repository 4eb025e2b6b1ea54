import { realpath } from "node:fs/promises";
import { isAbsolute, relative, resolve, sep } from "node:path";

/** The real path of an existing file or folder; refuses what lies outside, also behind a link. */
export async function locateInWorkspace(workingDirectory: string, path: string): Promise<string> {
  const folder = await realpath(workingDirectory);
  const found = await realpath(resolve(folder, path)).catch(() => null);
  if (!found) throw new Error(`${path} does not exist.`);
  const way = relative(folder, found);
  if (way === ".." || way.startsWith(`..${sep}`) || isAbsolute(way)) {
    throw new Error(`${path} lies outside of the workspace.`);
  }
  return found;
}
