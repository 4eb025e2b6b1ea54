/*
 * Builds three groups of routes over the shared `CloudState`: what a signed-in caller sees before
 * choosing an organisation, what a member asks about the current one, and how far the setup has
 * come. The first group signs requests in itself through `accounts`. The other two rely on
 * `currentOrganization()`, so they have to be handled within an organisation's memory, as
 * `forMembers` arranges with `answerWithin`.
 */
import { z } from "zod";
import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import { readBody } from "../../server-kit/src/http/read-body.ts";
import { ApiError, type Route } from "../../server-kit/src/http/route.ts";
import type { Accounts } from "./accounts.ts";
import { USER_ID, type CloudState } from "./cloud-state.ts";
import { currentOrganization } from "./organization-memory.ts";

/** Open also to who belongs to a suspended organisation: here a page finds another one. */
export function userRoutes(state: CloudState, accounts: Accounts): Route[] {
  return [
    jsonRoute("GET", "/api/organizations", (request) => {
      const bound = accounts.signIn(request);
      // `bound` is undefined for a browser session and null for an unbound key, and both see the
      // whole list. A key bound to `org-2` gets just that entry.
      const items = state.organizations.filter(({ id }) => !bound || id === bound);
      return { items, current_org_id: state.current_org_id };
    }),
    jsonRoute("GET", "/api/keys/current", (request) => {
      const organization = accounts.signIn(request);
      if (!organization) throw new ApiError(400, "This key belongs to no organization");
      return {
        id: "mock-key",
        name: "Mock key",
        org_id: organization,
        user_id: USER_ID,
        auth_type: "api_key",
      };
    }),
  ];
}

export function memberRoutes(state: CloudState): Route[] {
  const path = "/api/organizations/:org";
  // A function, because the current organisation is known only while a request is handled, not
  // when the routes are built.
  const membership = () => state.me[currentOrganization().id];
  return [
    jsonRoute("GET", `${path}/me`, membership),
    jsonRoute("GET", `${path}/members/:user`, ({ params }) => {
      if (params.user === USER_ID) return membership();
      throw new ApiError(404, "Not found");
    }),
    jsonRoute("GET", `${path}/budgets/me`, () => ({
      enabled: false,
      monthly_limit: null,
      org_monthly_limit: null,
      limit_reached_instructions: null,
    })),
    jsonRoute("GET", "/slack/status", () => ({ connected: state.services.slack })),
    jsonRoute("GET", "/integration/jira/workspaces/link", () => {
      if (!state.services.jira) throw new ApiError(404, "No workspace is linked");
      return {};
    }),
    jsonRoute("GET", `${path}/service-accounts`, () => ({ items: [], next_page_id: null })),
  ];
}

const SetupChange = z.object({ guide_dismissed: z.boolean() });

export function adminRoutes(state: CloudState): Route[] {
  const path = "/api/admin/setup-state";
  function assertSuperAdmin() {
    // Without a membership `permissions` is undefined, so the caller is refused with 403 rather
    // than failing on the lookup.
    const { permissions } = state.me[currentOrganization().id] ?? {};
    if (!permissions?.includes("manage_super_admins")) throw new ApiError(403, "Forbidden");
  }
  return [
    jsonRoute("GET", path, () => {
      assertSuperAdmin();
      return state.setup;
    }),
    jsonRoute("PATCH", path, async (request) => {
      assertSuperAdmin();
      // Changes the shared setup object in place and answers with the whole of it, not just the
      // changed field.
      return Object.assign(state.setup, await readBody(request, SetupChange));
    }),
  ];
}
