import { randomUUID } from "node:crypto";
import { existsSync, readFileSync, rmSync, utimesSync, writeFileSync } from "node:fs";
import { hostname } from "node:os";
import { join } from "node:path";
import { z } from "zod";
import { hasCode } from "../has-code.ts";
import { isUntouchedFor } from "./untouched-for.ts";
import { withLock } from "./with-lock.ts";

/** So long after its last renewal a lease still counts. */
const HELD_MS = 45_000;
export const RENEWAL_MS = 15_000;

const Lease = z.object({
  owner_instance_id: z.string(),
  host: z.string().optional(),
  pid: z.number().optional(),
});

type Lease = z.infer<typeof Lease>;

export type OwnerLeases = {
  /** False when the folder has another owner, or can't be had for now. */
  take(folder: string): boolean;
  /**
   * False when another server has taken the folder in the meantime, or it is gone. A lease that can't be
   * read for a while, as when no file can be opened, is no reason to end the work in it.
   */
  renew(folder: string): boolean;
  release(folder: string): void;
  /** Says who has the folder, as far as its lease tells. */
  ownerOf(folder: string): string | null;
};

/** Several servers may share folders, such as those of conversations. Each works only in its own. */
export function openOwnerLeases(): OwnerLeases {
  const own = { owner_instance_id: randomUUID(), host: hostname(), pid: process.pid };
  const pathIn = (folder: string) => join(folder, "owner_lease.json");
  const isOwn = (path: string) => readLease(path)?.owner_instance_id === own.owner_instance_id;

  /** Throws when it can't be told whose lease it is. */
  function claim(folder: string): boolean {
    const path = pathIn(folder);
    if (isOwn(path)) {
      const now = new Date();
      utimesSync(path, now, now);
      return true;
    }
    // Else two servers could both find it abandoned, and the second would replace the first one's.
    return withLock(path, () => {
      if (!isAbandoned(path)) return false;
      writeFileSync(path, JSON.stringify(own), { mode: 0o600 });
      return true;
    });
  }

  return {
    take(folder) {
      try {
        return claim(folder);
      } catch {
        return false;
      }
    },
    renew(folder) {
      try {
        return claim(folder);
      } catch {
        return existsSync(folder);
      }
    },
    release(folder) {
      try {
        if (isOwn(pathIn(folder))) rmSync(pathIn(folder), { force: true });
      } catch {
        // The others find it abandoned once this server has ended.
      }
    },
    ownerOf(folder) {
      try {
        const lease = readLease(pathIn(folder));
        if (!lease) return null;
        if (lease.pid === undefined) return `server ${lease.owner_instance_id}`;
        const isHere = lease.host === own.host;
        return isHere ? `process ${lease.pid}` : `process ${lease.pid} on ${lease.host}`;
      } catch {
        return null;
      }
    },
  };
}

/** Null when there is none, or one that its owner was writing when it died. */
function readLease(path: string): Lease | null {
  try {
    return Lease.parse(JSON.parse(readFileSync(path, "utf8")));
  } catch (error) {
    if (hasCode(error, "ENOENT") || error instanceof SyntaxError || error instanceof z.ZodError) {
      return null;
    }
    throw error;
  }
}

function isAbandoned(path: string): boolean {
  const lease = readLease(path);
  if (!lease || isUntouchedFor(path, HELD_MS)) return true;
  return lease.host === hostname() && lease.pid !== undefined && !isRunning(lease.pid);
}

/** In a container the last server had the same number as this one, and is gone. */
function isRunning(pid: number): boolean {
  if (pid === process.pid) return false;
  try {
    return process.kill(pid, 0);
  } catch (error) {
    return hasCode(error, "EPERM");
  }
}
