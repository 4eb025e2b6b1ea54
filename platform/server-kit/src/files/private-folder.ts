import { chmodSync, mkdirSync, readdirSync, statSync } from "node:fs";
import { join } from "node:path";

/** Makes a folder that no other account of this machine can read. */
export function makePrivateFolder(folder: string): void {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  makePrivate(folder);
}

/** Earlier versions left folders, and the files in them, open to everybody. */
export function makePrivate(folder: string): void {
  try {
    if ((statSync(folder).mode & 0o077) === 0) return;
    for (const entry of readdirSync(folder, { withFileTypes: true })) {
      if (entry.isFile()) chmodSync(join(folder, entry.name), 0o600);
    }
    chmodSync(folder, 0o700);
  } catch {
    // Only its owner can close it.
  }
}
