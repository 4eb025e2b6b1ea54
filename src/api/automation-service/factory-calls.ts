import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { getAutomationEndpoint } from "#/manifests/automation-interface.ts";
import type { AutomationFactory } from "#/types/automation.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { requestAutomation } from "./request-automation.ts";

/** Groups of automations. */
export function factoryCalls(active: ActiveBackend) {
  const listPath = () => `${getAutomationEndpoint("list")}/factories`;
  const pathOf = (id: string) => `${listPath()}/${encodePathSegment(id)}`;
  return {
    listFactories: ({ limit = 100, offset = 0 } = {}) =>
      requestAutomation<{ factories: AutomationFactory[] }>(active, {
        method: "GET",
        path: listPath(),
        query: { limit, offset },
      }),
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
