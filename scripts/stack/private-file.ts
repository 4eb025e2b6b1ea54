import { randomBytes } from "node:crypto";
import { constants, copyFileSync, linkSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { copyFile, link, rename, rm, writeFile } from "node:fs/promises";
import { hasCode } from "./errors.ts";

const WRITING = { mode: 0o600, flag: "wx", flush: true } as const;

const temporaryNameFor = (path: string) =>
  `${path}.${process.pid}.${randomBytes(6).toString("hex")}.tmp`;

function withTemporaryFileSync(
  path: string,
  content: string,
  publish: (temporary: string) => void,
) {
  const temporary = temporaryNameFor(path);
  try {
    writeFileSync(temporary, content, WRITING);
    publish(temporary);
  } finally {
    rmSync(temporary, { force: true });
  }
}

async function withTemporaryFile(
  path: string,
  content: string,
  publish: (temporary: string) => Promise<void>,
) {
  const temporary = temporaryNameFor(path);
  try {
    await writeFile(temporary, content, WRITING);
    await publish(temporary);
  } finally {
    await rm(temporary, { force: true });
  }
}

/**
 * Creates a file that only its owner may read; false when there is one already. Of several
 * processes exactly one creates it, and the others find it complete.
 */
export function createPrivateFileSync(path: string, content: string): boolean {
  try {
    withTemporaryFileSync(path, content, (temporary) => {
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

/** The same for servers, which go on answering meanwhile. */
export async function createPrivateFile(path: string, content: string): Promise<boolean> {
  try {
    await withTemporaryFile(path, content, (temporary) =>
      link(temporary, path).catch((error: unknown) => {
        if (hasCode(error, "EEXIST")) throw error;
        return copyFile(temporary, path, constants.COPYFILE_EXCL);
      }),
    );
    return true;
  } catch (error) {
    if (hasCode(error, "EEXIST")) return false;
    throw error;
  }
}

/** Replaces the file in one step, so that it is never missing or half written. */
export function replacePrivateFileSync(path: string, content: string): void {
  withTemporaryFileSync(path, content, (temporary) => renameSync(temporary, path));
}

/** The same for servers. */
export function replacePrivateFile(path: string, content: string): Promise<void> {
  return withTemporaryFile(path, content, (temporary) => rename(temporary, path));
}
