import { readdirSync, readFileSync, rmSync } from "node:fs";
import { hostname } from "node:os";
import { join } from "node:path";
import { isProcessIdInUse } from "../dev-process-utils.ts";
import { hasCode } from "./errors.ts";

/** One that names no process may be anybody's: the caller has made sure that no such server runs. */
function hasLivingOwner(lease: string): boolean {
  let owner: { pid?: unknown; host?: unknown } | null;
  try {
    owner = JSON.parse(readFileSync(lease, "utf8"));
  } catch (error) {
    // Its owner died while it was writing.
    if (error instanceof SyntaxError) return false;
    throw error;
  }
  if (!(Number(owner?.pid) > 0)) return false;
  // Nothing tells from here whether a process of another machine runs. Such a lease ends by itself.
  return owner?.host !== hostname() || isProcessIdInUse(Number(owner.pid));
}

function release(lease: string): boolean {
  try {
    if (hasLivingOwner(lease)) return false;
    rmSync(lease);
    return true;
  } catch {
    return false;
  }
}

/**
 * Frees the conversations of an agent server that was killed, and returns how many: the next one would
 * leave them alone until their leases have run out. Make sure first that no agent server is known to
 * run on this directory.
 */
export function releaseStaleConversationLeases(conversationsPath: string): number {
  let names: string[];
  try {
    names = readdirSync(conversationsPath);
  } catch (error) {
    if (hasCode(error, "ENOENT")) return 0;
    throw error;
  }
  return names.filter((name) => release(join(conversationsPath, name, "owner_lease.json"))).length;
}
