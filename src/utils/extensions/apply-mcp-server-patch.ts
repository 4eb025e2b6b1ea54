import type { McpServerPatch } from "@velquin/agent-server-client";
import { isRecord } from "#/utils/data/is-record.ts";

/** Changes to servers, by settings key. A null removes the server. */
export type McpConfigPatch = Record<string, McpServerPatch | null>;

type Fields = Record<string, unknown>;

/** Records merge, a null removes, everything else replaces. */
export function applyMcpServerPatch(stored: unknown, patch: Fields): Fields {
  const merged = new Map(Object.entries(isRecord(stored) ? stored : {}));
  for (const [key, change] of Object.entries(patch)) {
    if (change === null) merged.delete(key);
    else merged.set(key, isRecord(change) ? applyMcpServerPatch(merged.get(key), change) : change);
  }
  return Object.fromEntries(merged);
}
