import { realpath } from "node:fs/promises";
import { join } from "node:path";
import { findInside } from "../../../../server-kit/src/files/inside-folder.ts";

/** The real path of an existing file or folder; refuses what lies outside, also behind a link. */
export async function locateInWorkspace(workingDirectory: string, path: string): Promise<string> {
  return join(await realpath(workingDirectory), await findInside(workingDirectory, path));
}
