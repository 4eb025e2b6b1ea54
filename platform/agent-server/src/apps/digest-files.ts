/*
 * Streams the regular files of a folder into one SHA-256, in sorted order, since readdir promises
 * none.
 */
import { createHash } from "node:crypto";
import { createReadStream } from "node:fs";
import { readdir, stat } from "node:fs/promises";
import { join, relative } from "node:path";

/** The same for two folders with the same files in them. */
export async function digestFiles(folder: string): Promise<string> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const files = entries.filter((entry) => entry.isFile());
  const hash = createHash("sha256");
  for (const path of files.map(({ parentPath, name }) => join(parentPath, name)).toSorted()) {
    const { mode, size } = await stat(path);
    // Relative, so that the folder's own place doesn't count. The size tells where a file's bytes
    // end and the next entry begins.
    hash.update(JSON.stringify([relative(folder, path), mode & 0o111, size]));
    for await (const chunk of createReadStream(path)) hash.update(chunk as Buffer);
  }
  return hash.digest("hex");
}
