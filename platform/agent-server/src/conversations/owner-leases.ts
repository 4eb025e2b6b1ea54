import { randomUUID } from "node:crypto";
import { readFileSync, rmSync, statSync, utimesSync, writeFileSync } from "node:fs";
import { hostname } from "node:os";
import { join } from "node:path";
import { z } from "zod";
import { withLock } from "../settings/with-lock.ts";

/** So long after its last renewal a lease still counts. */
const HELD_MS = 45_000;
export const RENEWAL_MS = 15_000;

const Lease = z.object({
  owner_instance_id: z.string(),
  host: z.string().optional(),
  pid: z.number().optional(),
});

export type OwnerLeases = {
  /** False when the conversation has an owner already. */
  take(folder: string): boolean;
  /** False when another server has taken the conversation in the meantime. */
  renew(folder: string): boolean;
  release(folder: string): void;
};

/** Several servers may share the conversations. Each works only with those that it holds. */
export function openOwnerLeases(): OwnerLeases {
  const own = { owner_instance_id: randomUUID(), host: hostname(), pid: process.pid };
  const pathIn = (folder: string) => join(folder, "owner_lease.json");
  const isOwn = (path: string) => readLease(path)?.owner_instance_id === own.owner_instance_id;

  function take(folder: string): boolean {
    const path = pathIn(folder);
    try {
      // Else two servers could both find it abandoned, and the second would remove the first one's.
      return withLock(path, () => {
        if (!isOwn(path) && isAbandoned(path)) rmSync(path, { force: true });
        writeFileSync(path, JSON.stringify(own), { flag: "wx", mode: 0o600 });
        return true;
      });
    } catch {
      return false;
    }
  }

  return {
    take,
    renew(folder) {
      const path = pathIn(folder);
      // Launchers clear away leases that they take for abandoned ones.
      if (!isOwn(path)) return take(folder);
      const now = new Date();
      utimesSync(path, now, now);
      return true;
    },
    release(folder) {
      if (isOwn(pathIn(folder))) rmSync(pathIn(folder), { force: true });
    },
  };
}

function readLease(path: string): z.infer<typeof Lease> | null {
  try {
    return Lease.parse(JSON.parse(readFileSync(path, "utf8")));
  } catch {
    return null;
  }
}

function isAbandoned(path: string): boolean {
  const renewed = statSync(path, { throwIfNoEntry: false })?.mtimeMs;
  if (renewed === undefined) return false;
  const lease = readLease(path);
  // One that can't be read was being written when its owner died.
  if (!lease || Date.now() - renewed > HELD_MS) return true;
  return lease.host === hostname() && lease.pid !== undefined && !isRunning(lease.pid);
}

/** In a container the last server had the same number as this one, and is gone. */
function isRunning(pid: number): boolean {
  if (pid === process.pid) return false;
  try {
    return process.kill(pid, 0);
  } catch (error) {
    return error instanceof Error && "code" in error && error.code === "EPERM";
  }
}
