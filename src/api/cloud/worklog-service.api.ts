/*
 * Reads the worklogs of a factory, and the entries of one worklog page by page, from the cloud
 * that a call is bound to. Both methods build on one helper, which checks the backend and puts the
 * organisation and factory into the path.
 */
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { defineService } from "#/api/connect.ts";
import type { Worklog, WorklogEntryPage } from "#/types/worklog.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { callCloudProxy } from "./proxy.ts";

const ENTRIES_PAGE_SIZE = 20;

/** The worklogs of an organisation's factories. Only clouds keep them. */
export const WorklogService = defineService((active: ActiveBackend) => {
  function get<Answer>(factoryId: string, below = ""): Promise<Answer> {
    // Checked at each call rather than when the service is made. Both callers are async, so this
    // reaches them as a rejection.
    if (active.backend.kind !== "cloud" || !active.orgId) {
      throw new Error("Worklog calls require a cloud backend.");
    }
    const factory = `/api/organizations/${encodePathSegment(active.orgId)}/factories/${encodePathSegment(factoryId)}`;
    return callCloudProxy({ ...active, method: "GET", path: `${factory}/worklogs${below}` });
  }
  return {
    listWorklogs: async (factoryId: string) => (await get<{ items: Worklog[] }>(factoryId)).items,

    /** The newest first, from the cursor of the page before on. */
    async listEntries(
      factoryId: string,
      slug: string,
      { before, contentType }: { before?: string | undefined; contentType?: string | undefined },
    ) {
      // An absent or empty cursor or content type is left out. The first page thus asks just for
      // `order=desc&limit=20`.
      const query = new URLSearchParams({
        order: "desc",
        limit: String(ENTRIES_PAGE_SIZE),
        ...(before && { before }),
        ...(contentType && { content_type: contentType }),
      });
      return get<WorklogEntryPage>(factoryId, `/${encodePathSegment(slug)}/entries?${query}`);
    },
  };
});
