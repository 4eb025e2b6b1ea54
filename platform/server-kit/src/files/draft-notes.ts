import { randomUUID } from "node:crypto";
import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { openOwnerLeases, RENEWAL_MS } from "./owner-leases.ts";
import { makePrivateFolder } from "./private-folder.ts";

/** Notes a file or folder that has to go when this server dies. Returns what takes the note back. */
export type NoteDraft = (path: string) => () => void;

/** No other file has such a name, so that a broken note does no harm. */
export const nameDraft = () => `.unfinished-${randomUUID()}`;
const DRAFT = /[\\/]\.unfinished-[\da-f-]{36}$/;

/**
 * Remembers what is being written in the folders of the user. What a server that has died was writing
 * there goes now.
 */
export function openDraftNotes(directory: string): { note: NoteDraft; close: () => void } {
  const leases = openOwnerLeases();
  const own = join(directory, randomUUID());
  let renewal: NodeJS.Timeout | undefined;
  for (const name of existsSync(directory) ? readdirSync(directory) : []) {
    const remains = join(directory, name);
    if (leases.take(remains)) clear(remains);
  }

  return {
    note(path) {
      const note = join(own, randomUUID());
      try {
        if (!renewal) {
          makePrivateFolder(own);
          leases.take(own);
          renewal = setInterval(() => leases.renew(own), RENEWAL_MS).unref();
        }
        writeFileSync(note, path, { mode: 0o600 });
      } catch {
        // A full disk costs the note, and not the file, which may lie on another one.
      }
      return () => rmSync(note, { force: true });
    },
    close() {
      clearInterval(renewal);
      rmSync(own, { recursive: true, force: true });
    },
  };
}

function clear(remains: string): void {
  try {
    for (const name of readdirSync(remains)) {
      const draft = readFileSync(join(remains, name), "utf8");
      if (DRAFT.test(draft)) rmSync(draft, { recursive: true, force: true });
    }
    rmSync(remains, { recursive: true });
  } catch {
    // Its disk may be locked now. The next start tries it again.
  }
}
