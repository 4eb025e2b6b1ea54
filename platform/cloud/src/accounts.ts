/*
 * Decides who is calling and for which organisation. A request signs in with an API key or a
 * session cookie; `forMembers` then settles the organisation, checks the membership and runs the
 * route within that organisation's memory. Sessions and memories live in the closure of
 * `openAccounts`, while `keys` is the map passed in, which `createKey` extends.
 */
import { randomBytes } from "node:crypto";
import { readCookie } from "../../server-kit/src/http/read-cookie.ts";
import { ApiError, type ApiRequest, type Route } from "../../server-kit/src/http/route.ts";
import type { CloudState } from "./cloud-state.ts";
import {
  answerWithin,
  createOrganizationMemory,
  type OrganizationMemory,
} from "./organization-memory.ts";

export const SESSION_COOKIE = "vq_cloud_session";

export type Accounts = ReturnType<typeof openAccounts>;

/**
 * Who may call. `keys` maps each API key to its organisation, or to null for one from before keys
 * were bound to an organisation.
 */
export function openAccounts(state: CloudState, keys: Map<string, string | null>) {
  const sessions = new Set<string>();
  const memories = new Map<string, OrganizationMemory>();

  const sessionOf = ({ headers }: ApiRequest) => {
    const session = readCookie(headers.cookie, SESSION_COOKIE);
    // A cookie counts only if `openSession` issued its value in this same closure, so sessions
    // don't outlast the process.
    return session !== null && sessions.has(session) ? session : null;
  };

  /** The organisation of the key that signs a request in; undefined for a browser session. */
  function signIn(request: ApiRequest): string | null | undefined {
    const key = /^Bearer (.+)$/.exec(request.headers.authorization ?? "")?.[1];
    const organization = key === undefined ? undefined : keys.get(key);
    // A key, once offered, decides alone: an unknown one gives 401 even beside a valid cookie. The
    // test is against undefined because `keys` holds null for a known key without an organisation.
    const isKnown = key === undefined ? sessionOf(request) !== null : organization !== undefined;
    if (!isKnown) throw new ApiError(401, "Not authenticated");
    return organization;
  }

  function organizationOf(request: ApiRequest): string {
    const keyOrganization = signIn(request);
    const header = [request.headers["x-org-id"]].flat()[0];
    const wanted = request.params.org ?? header;
    // The path wins over the header in `wanted`, yet both are compared. A key for `org-1` with
    // `org-1` in the path and `org-2` in the header is refused.
    if (keyOrganization && [wanted, header].some((id) => id && id !== keyOrganization)) {
      throw new ApiError(403, "API key does not belong to this organization");
    }
    const id = wanted ?? keyOrganization ?? state.current_org_id ?? "";
    const organization = state.organizations.find((known) => known.id === id);
    const membership = state.me[id];
    if (!organization || !membership) throw new ApiError(404, "Not Found");
    if (wanted && organization.is_suspended) throw new ApiError(403, "Organization is suspended");
    if (wanted && membership.is_suspended) throw new ApiError(403, "User membership is suspended");
    return id;
  }

  function memoryOf(id: string): OrganizationMemory {
    // One memory is kept per organisation and made on first use, so later requests find what
    // earlier ones left there.
    const memory = memories.get(id) ?? createOrganizationMemory(id);
    memories.set(id, memory);
    return memory;
  }

  return {
    signIn,
    /** Answers a route only for members of the organisation that the request names. */
    forMembers: (route: Route): Route => ({
      ...route,
      handle(request) {
        // The cloud hands no secret out, not even as ciphertext.
        const headers = { ...request.headers, "x-expose-secrets": undefined };
        // The organisation is settled first, so a refusal is thrown before the route runs.
        // `answerWithin` then lets the handler use `currentOrganization()`.
        const memory = memoryOf(organizationOf(request));
        return answerWithin(memory, () => route.handle({ ...request, headers }));
      },
    }),
    openSession(): string {
      const session = randomBytes(32).toString("base64url");
      sessions.add(session);
      return session;
    },
    createKey(): string {
      const key = `cloud-key-${randomBytes(24).toString("base64url")}`;
      // The key is bound to the organisation that is current now; a later switch doesn't move it.
      // If none is current, null makes it an unbound key.
      keys.set(key, state.current_org_id);
      return key;
    },
    memoryOf,
    holdsSession: (request: ApiRequest) => sessionOf(request) !== null,
    memories: () => [...memories.values()],
  };
}
