import type { Stats } from "node:fs";
import { chmod, chown, lstat, realpath, rename, rm } from "node:fs/promises";
import { dirname, join } from "node:path";
import { nameDraft, type NoteDraft } from "./draft-notes.ts";

/**
 * Lets `write` make a file beside `target`, which takes its place once it is whole. With `old` it gets
 * the mode and the owner of that one.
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
    await write(draft);
    if (old) await makeAlike(draft, old);
    await rename(draft, target);
  } finally {
    await rm(draft, { force: true });
    forget();
  }
}

async function makeAlike(draft: string, { uid, gid, mode }: Stats): Promise<void> {
  const own = await lstat(draft);
  if (own.uid !== uid || own.gid !== gid) await chown(draft, uid, gid);
  await chmod(draft, mode & 0o777);
}
