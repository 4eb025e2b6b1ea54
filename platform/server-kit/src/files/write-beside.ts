import { constants, type Stats } from "node:fs";
import { chmod, chown, lstat, realpath, rename, rm } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { nameDraft, type NoteDraft } from "./draft-notes.ts";
import { runFile } from "./patient-files.ts";

const { O_CREAT, O_NOFOLLOW, O_TRUNC, O_WRONLY } = constants;

/** Opens a draft that may hold a copy of the old file. */
export const OVER_DRAFT = O_WRONLY | O_CREAT | O_TRUNC | O_NOFOLLOW;

/**
 * Lets `write` make a file beside `target`, which takes its place once it is whole. With `old` it is
 * like that one in all but its content, and `write` finds a copy there, over which it
 * writes with `OVER_DRAFT`.
 */
export async function writeBeside(
  target: string,
  noteDraft: NoteDraft,
  write: (draft: string) => Promise<unknown>,
  old?: Stats,
): Promise<void> {
  const folder = dirname(target);
  const name = nameDraft();
  const draft = join(folder, name);
  // The path may lead through a folder that is only held open.
  const forget = noteDraft(join(await realpath(folder), name));
  try {
    if (old) await copyAll(folder, basename(target), name);
    await write(draft);
    if (old) await makeAlike(draft, old);
    await rename(draft, target);
  } finally {
    await rm(draft, { force: true });
    forget();
  }
}

/** Only a program can copy access lists and the like. Few files have them, so it may fail, or be missing. */
async function copyAll(folder: string, from: string, to: string): Promise<void> {
  // From there, since a folder that this process holds open has no path for another one.
  await runFile("cp", ["-a", "--", from, to], { cwd: folder }).catch(() => {});
}

async function makeAlike(draft: string, { uid, gid, mode }: Stats): Promise<void> {
  const own = await lstat(draft);
  if (own.uid !== uid || own.gid !== gid) await chown(draft, uid, gid);
  await chmod(draft, mode & 0o777);
}
