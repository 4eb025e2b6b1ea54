/*
 * Reads and changes the factories that automations can belong to, on a path below that of the
 * automation list. Listing collects page after page into one array, and the other calls are single
 * requests.
 */
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { getAutomationEndpoint } from "#/manifests/automation-interface.ts";
import type { AutomationFactory } from "#/types/automation.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { uniqueById } from "#/utils/data/unique-by-id.ts";
import { requestAutomation } from "./request-automation.ts";

/**
 * Also decides when listing ends: a page with fewer entries counts as the last, so the backend has
 * to honour this size.
 */
const PAGE_SIZE = 100;

/** Groups of automations. */
export function factoryCalls(active: ActiveBackend) {
  const listPath = () => `${getAutomationEndpoint("list")}/factories`;
  const pathOf = (id: string) => `${listPath()}/${encodePathSegment(id)}`;
  return {
    /** All of them, the newest first. */
    async listFactories(): Promise<AutomationFactory[]> {
      let all: AutomationFactory[] = [];
      let offset = 0;
      let isComplete = false;
      while (!isComplete) {
        // One request at a time, because the next offset depends on how many entries came. With
        // 250 factories the offsets are 0, 100 and 200, and the third page of 50 ends the loop.
        const { factories } = await requestAutomation<{ factories: AutomationFactory[] }>(active, {
          method: "GET",
          path: listPath(),
          query: { limit: PAGE_SIZE, offset },
        });
        const known = all.length;
        // One that has moved on between two requests is in both pages.
        all = uniqueById([...all, ...factories]);
        // Counts the entries received, duplicates included, since the offset is a position in the
        // backend's list.
        offset += factories.length;
        // The second condition ends the loop when a full page brings nothing new, which would
        // otherwise repeat forever if the backend ignored the offset.
        isComplete = factories.length < PAGE_SIZE || all.length === known;
      }
      return all;
    },
    getFactory: (id: string): Promise<AutomationFactory> =>
      requestAutomation(active, { method: "GET", path: pathOf(id) }),
    createFactory: (name: string): Promise<AutomationFactory> =>
      requestAutomation(active, { method: "POST", path: listPath(), body: { name } }),
    renameFactory: (id: string, name: string): Promise<AutomationFactory> =>
      requestAutomation(active, { method: "PATCH", path: pathOf(id), body: { name } }),
    /** Refused while an automation belongs to it. */
    async deleteFactory(id: string): Promise<void> {
      await requestAutomation(active, { method: "DELETE", path: pathOf(id) });
    },
  };
}
