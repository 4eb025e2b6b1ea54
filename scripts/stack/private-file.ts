import { randomBytes } from "node:crypto";
import { constants, copyFileSync, linkSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { hasCode } from "./errors.ts";

function withTemporaryFile(path: string, content: string, publish: (temporary: string) => void) {
  const temporary = `${path}.${process.pid}.${randomBytes(6).toString("hex")}.tmp`;
  try {
    writeFileSync(temporary, content, { mode: 0o600, flag: "wx", flush: true });
    publish(temporary);
  } finally {
    rmSync(temporary, { force: true });
  }
}

/**
 * Creates a file that only its owner may read; false when there is one already. Of several
 * processes exactly one creates it, and the others find it complete.
 */
export function createPrivateFile(path: string, content: string): boolean {
  try {
    withTemporaryFile(path, content, (temporary) => {
      try {
        linkSync(temporary, path);
      } catch (error) {
        if (hasCode(error, "EEXIST")) throw error;
        // A file system without hard links still knows who came first.
        copyFileSync(temporary, path, constants.COPYFILE_EXCL);
      }
    });
    return true;
  } catch (error) {
    if (hasCode(error, "EEXIST")) return false;
    throw error;
  }
}

/** Replaces the file in one step, so that it is never missing or half written. */
export function replacePrivateFile(path: string, content: string): void {
  withTemporaryFile(path, content, (temporary) => renameSync(temporary, path));
}
