import { constants, type Stats } from "node:fs";
import type { FileHandle } from "node:fs/promises";
import { hasCode } from "../has-code.ts";
import type { NoteDraft } from "./draft-notes.ts";
import { open, writeFile } from "./patient-files.ts";
import { OVER_DRAFT, writeBeside } from "./write-beside.ts";

const { O_NOFOLLOW, O_NONBLOCK, O_WRONLY } = constants;

/** What the system says where a folder takes no new file, or keeps the one that it has. */
const CLOSED = ["EACCES", "EPERM", "EROFS", "EBUSY"];

/**
 * Gives a file, which may be a new one, other content: all of it or none. `place` must not be a link.
 * What else there is about the file stays.
 */
export async function replaceContent(
  place: string,
  content: Uint8Array,
  noteDraft: NoteDraft,
): Promise<void> {
  const file = await open(place, O_WRONLY | O_NOFOLLOW | O_NONBLOCK).catch((error: unknown) => {
    if (hasCode(error, "ENOENT")) return null;
    throw error;
  });
  try {
    const old = await file?.stat();
    const write = (draft: string) => writeFile(draft, content, { flag: OVER_DRAFT, flush: true });
    // Its other names would go on with the old content.
    if (file && old && old.nlink > 1) return await overwrite(file, content, old);
    await writeBeside(place, noteDraft, write, old).catch(async (error: unknown) => {
      if (!file || !old || !CLOSED.some((code) => hasCode(error, code))) throw error;
      await overwrite(file, content, old);
    });
  } finally {
    await file?.close();
  }
}

/** Takes the room that is missing before anything is lost. */
async function overwrite(file: FileHandle, content: Uint8Array, { size }: Stats): Promise<void> {
  await writeAt(file, size, content.subarray(size)).catch(async (error: unknown) => {
    await file.truncate(size);
    throw error;
  });
  await writeAt(file, 0, content.subarray(0, size));
  await file.truncate(content.length);
}

async function writeAt(file: FileHandle, position: number, content: Uint8Array): Promise<void> {
  for (let done = 0; done < content.length;) {
    const { bytesWritten } = await file.write(content, done, null, position + done);
    done += bytesWritten;
  }
}
