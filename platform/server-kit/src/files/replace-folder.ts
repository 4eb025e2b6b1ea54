import { existsSync, readdirSync, renameSync, rmSync } from "node:fs";
import { mkdir, rm } from "node:fs/promises";
import { dirname, join } from "node:path";
import { nameDraft, type NoteDraft } from "./draft-notes.ts";

/** Begins the name of a folder while another one takes its place. */
const REPLACED = ".replaced-";

/**
 * Lets `fill` write a folder beside those of `parent`, and give it its name there once it is whole. The
 * one that had this name goes. Whenever the server dies, the old one or the new one is there after
 * `settleFolders`. What else is left of the draft goes at the next start.
 */
export async function replaceFolder<Result>(
  parent: string,
  noteDraft: NoteDraft,
  fill: (draft: string, putAs: (name: string) => void) => Promise<Result>,
): Promise<Result> {
  const draft = join(parent, nameDraft());
  const forget = noteDraft(draft);
  try {
    await mkdir(draft, { recursive: true, mode: 0o700 });
    return await fill(draft, (name) => {
      settleFolders(parent);
      const target = join(parent, name);
      const replaced = join(parent, REPLACED + name);
      if (existsSync(target)) renameSync(target, replaced);
      try {
        renameSync(draft, target);
      } catch (error) {
        settleFolders(parent);
        throw error;
      }
      // Under this name it can't come back, should the server die before it is gone.
      if (existsSync(replaced)) renameSync(replaced, draft);
    });
  } finally {
    await rm(draft, { recursive: true, force: true });
    forget();
  }
}

/** Removes a folder in one step, whatever happens to the server. */
export async function removeFolder(path: string, noteDraft: NoteDraft): Promise<void> {
  const parent = dirname(path);
  const draft = join(parent, nameDraft());
  const forget = noteDraft(draft);
  try {
    renameSync(path, draft);
    await rm(draft, { recursive: true, force: true });
  } finally {
    forget();
  }
}

/** Brings back what a server that has died was about to replace. */
export function settleFolders(parent: string): void {
  for (const name of existsSync(parent) ? readdirSync(parent) : []) {
    if (!name.startsWith(REPLACED)) continue;
    const target = join(parent, name.slice(REPLACED.length));
    if (existsSync(target)) rmSync(join(parent, name), { recursive: true, force: true });
    else renameSync(join(parent, name), target);
  }
}
