/*
 * Reads and writes the stored values of one automation, whose id goes into the query of each
 * request. Writing depends on reading: the caller passes the version it has seen, and all changes
 * travel in one batch with it.
 */
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import type { KvChange, KvEntry } from "#/types/automation.ts";
import { readKvEntry } from "#/utils/automations/key-values.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { requestAutomation } from "./request-automation.ts";

const PATH = "/v1/kv";

/** What the scripts of an automation remember from one run to the next. */
export const keyValueCalls = (active: ActiveBackend) => ({
  // The limit has to be given, while the offset starts at 0. The result has the keys without their
  // values.
  listKvKeys: (automationId: string, { limit, offset = 0 }: { limit: number; offset?: number }) =>
    requestAutomation<{ keys: string[]; total: number }>(active, {
      method: "GET",
      path: PATH,
      query: { automation_id: automationId, limit, offset },
    }),
  // Asks for plain text, so that readKvEntry gets the answer unparsed and does the reading itself.
  // The key is part of the path and therefore encoded.
  getKvEntry: async (automationId: string, key: string): Promise<KvEntry> =>
    readKvEntry(
      await requestAutomation<string>(active, {
        method: "GET",
        path: `${PATH}/${encodePathSegment(key)}`,
        query: { automation_id: automationId, meta: true },
        responseType: "text",
      }),
    ),
  /** All or nothing, and nothing when a run has written since the version was read. */
  setKvEntries: (automationId: string, changes: readonly KvChange[], ifVersion: number) =>
    requestAutomation(active, {
      method: "POST",
      path: `${PATH}/batch`,
      query: { automation_id: automationId },
      body: {
        if_version: ifVersion,
        operations: changes.map(({ key, value }) => ({ op: "set", key, value, xx: true })),
      },
    }),
});
