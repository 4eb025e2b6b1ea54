/*
 * Serves the conversations that are marked public, by id along with their events, and as a paged
 * list for one organisation. A lookup by id goes through the memories of the organisations, since
 * no sign-in tells which one is meant. The public mark is tested again on each request, so taking
 * it away works at once.
 */
import type { AppConversation } from "@velquin/agent-server-client";
import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import { pageFrom } from "../../server-kit/src/http/page-from.ts";
import { ApiError, type Route } from "../../server-kit/src/http/route.ts";
import type { Accounts } from "./accounts.ts";
import type { ConversationRecords } from "./conversation-records.ts";
import { currentOrganization } from "./organization-memory.ts";
import type { Runtime } from "./runtime.ts";

/** Whoever has the link may read these: no sign-in is asked for. */
export function sharedRoutes(
  accounts: Accounts,
  records: ConversationRecords,
  runtime: Runtime,
): Route[] {
  async function findShared(id: string): Promise<AppConversation | null> {
    // A private conversation and an unknown id both end as null, so a caller cannot tell them
    // apart.
    const memory = accounts.memories().find(({ conversations }) => conversations.get(id)?.public);
    const [record] = memory ? await records.describe(memory, [id]) : [];
    return record ?? null;
  }

  return [
    jsonRoute("GET", "/api/shared-conversations", async ({ query }) => {
      // The order of the ids is kept: for a public one and then a private one the answer is a
      // record and then null.
      const found = await Promise.all(query.getAll("ids").map(findShared));
      return found.map((record) => record && showShared(record));
    }),
    {
      method: "GET",
      path: "/api/shared-events/search",
      async handle(request) {
        const id = request.query.get("conversation_id") ?? "";
        // Must come before the pass, which asks the runtime with the cloud's own key.
        if (!(await findShared(id))) throw new ApiError(404, "Conversation not found");
        const query = new URLSearchParams(request.query);
        query.delete("conversation_id");
        return runtime.pass(request, { path: `/api/conversations/${id}/events/search?${query}` });
      },
    },
  ];
}

/** The shared conversations of an organisation, for its members. */
export const sharedSearchRoute = (records: ConversationRecords): Route =>
  jsonRoute("GET", "/api/shared-conversations/search", async ({ query }) => {
    // Filtered before paging, so that private conversations take up no places on a page.
    const all = await records.list(currentOrganization());
    return pageFrom(all.filter((record) => record.public).map(showShared), query, 20);
  });

/** Without the address and the key of the runtime. */
function showShared({
  conversation_url: _url,
  session_api_key: _key,
  sandbox_id: _sandbox,
  ...shown
}: AppConversation) {
  return shown;
}
