/*
 * Manages custom webhooks as event sources. The paths are built from one base, which the manifest
 * may set, and calls for a single webhook add its encoded id. Answers are returned without being
 * checked.
 */
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { getAutomationEndpoint } from "#/manifests/automation-interface.ts";
import type { CustomWebhook, NewCustomWebhook } from "#/types/automation.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { requestAutomation } from "./request-automation.ts";

/** The sources that the user has set up, whose events start automations. */
export function eventSourceCalls(active: ActiveBackend) {
  // A function, so the manifest is consulted at each call and not once when the group is made. The
  // || also replaces an empty endpoint.
  const listPath = () => getAutomationEndpoint("webhooks") || "/v1/webhooks";
  const pathOf = (id: string) => `${listPath()}/${encodePathSegment(id)}`;
  return {
    // The caller has to give both limit and offset, as no default page is filled in here.
    listCustomWebhooks: (query: { limit: number; offset: number }) =>
      requestAutomation<{ webhooks: CustomWebhook[]; total: number }>(active, {
        method: "GET",
        path: listPath(),
        query,
      }),
    createCustomWebhook: (body: NewCustomWebhook): Promise<CustomWebhook> =>
      requestAutomation(active, { method: "POST", path: listPath(), body }),
    updateCustomWebhook: (id: string, body: Partial<CustomWebhook>): Promise<CustomWebhook> =>
      requestAutomation(active, { method: "PATCH", path: pathOf(id), body }),
    async deleteCustomWebhook(id: string): Promise<void> {
      await requestAutomation(active, { method: "DELETE", path: pathOf(id) });
    },
  };
}
