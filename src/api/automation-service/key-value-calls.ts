import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import type { KvEntry } from "#/types/automation.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { requestAutomation } from "./request-automation.ts";

const PATH = "/v1/kv";

/** What the scripts of an automation remember from one run to the next. */
export const keyValueCalls = (active: ActiveBackend) => ({
  listKvKeys: (automationId: string, { limit, offset = 0 }: { limit: number; offset?: number }) =>
    requestAutomation<{ keys: string[]; total: number }>(active, {
      method: "GET",
      path: PATH,
      query: { automation_id: automationId, limit, offset },
    }),
  getKvEntry: (automationId: string, key: string): Promise<KvEntry> =>
    requestAutomation(active, {
      method: "GET",
      path: `${PATH}/${encodePathSegment(key)}`,
      query: { automation_id: automationId, meta: true },
    }),
  /** All or nothing, and nothing when a run has written since the version was read. */
  setKvEntries: (
    automationId: string,
    entries: Pick<KvEntry, "key" | "value">[],
    ifVersion: number,
  ) =>
    requestAutomation(active, {
      method: "POST",
      path: `${PATH}/batch`,
      query: { automation_id: automationId },
      body: {
        if_version: ifVersion,
        operations: entries.map(({ key, value }) => ({ op: "set", key, value, xx: true })),
      },
    }),
});
