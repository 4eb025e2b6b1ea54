import { readFileSync } from "node:fs";
import { rename } from "node:fs/promises";
import { hasCode } from "../../stack/errors.ts";
import { replacePrivateFile } from "../../stack/private-file.ts";
import { type LockOptions, withLockFile } from "./lock-file.ts";

type Content = Record<string, unknown>;

/** Null when there is no file, or none that this version understands. */
export function readSharedFile(path: string): Content | null {
  let text: string;
  try {
    text = readFileSync(path, "utf8");
  } catch (error) {
    if (hasCode(error, "ENOENT")) return null;
    throw error;
  }
  try {
    const content = JSON.parse(text) as Content | null;
    return content?.version === 1 ? content : null;
  } catch {
    return null;
  }
}

/** Another version may still read what this one can't. */
async function setAside(path: string): Promise<void> {
  const aside = `${path}.${Date.now()}.unreadable`;
  try {
    await rename(path, aside);
    console.warn(`[drav-credentials] ${path} could not be read and is kept as ${aside}.`);
  } catch (error) {
    if (!hasCode(error, "ENOENT")) throw error;
  }
}

/** Changes a file that several processes share, beginning with what stands there now. */
export function changeSharedFile<Result>(
  path: string,
  lock: LockOptions,
  change: (content: Content | null, write: (text: string) => Promise<void>) => Promise<Result>,
): Promise<Result> {
  const work = async () => {
    let content: Content | null = null;
    try {
      content = readSharedFile(path);
    } catch {
      // It is set aside like one of another version.
    }
    return change(content, async (text) => {
      if (!content) await setAside(path);
      await replacePrivateFile(path, text);
    });
  };
  return withLockFile(`${path}.lock`, work, lock);
}
