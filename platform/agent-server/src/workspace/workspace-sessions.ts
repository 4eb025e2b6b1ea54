/*
 * Hands browsers a random session in a cookie and tells whether a request carries a valid one. The
 * two routes and the check share one set in memory, so a session ends when it is deleted or the
 * process stops.
 */
import { randomBytes } from "node:crypto";
import type { IncomingHttpHeaders } from "node:http";
import { readCookie } from "../../../server-kit/src/http/read-cookie.ts";
import type { Route } from "../../../server-kit/src/http/route.ts";

export const WORKSPACE_COOKIE = "vq_workspace_session";

/** Sessions of browsers that read workspace files in images and frames, which can send no key. */
export function openWorkspaceSessions() {
  const sessions = new Set<string>();
  // A cookie counts only while its value is in the set. After a restart an old one gives null, and
  // the next POST issues a new session.
  const sessionOf = (headers: IncomingHttpHeaders) => {
    const value = readCookie(headers.cookie, WORKSPACE_COOKIE);
    return value !== null && sessions.has(value) ? value : null;
  };

  const routes: Route[] = [
    {
      method: "POST",
      path: "/api/auth/workspace-session",
      handle({ headers }) {
        // The page asks once for every conversation: a browser keeps the session that it has.
        const session = sessionOf(headers) ?? randomBytes(32).toString("base64url");
        sessions.add(session);
        return { json: { ok: true }, headers: { "Set-Cookie": cookie(headers, session) } };
      },
    },
    {
      method: "DELETE",
      path: "/api/auth/workspace-session",
      openTo: "workspace-session",
      handle({ headers }) {
        sessions.delete(sessionOf(headers) ?? "");
        // Max-Age=0 makes the browser drop the cookie, which it finds by the same name and path.
        return { status: 204, headers: { "Set-Cookie": `${cookie(headers, "")}; Max-Age=0` } };
      },
    },
  ];
  return { routes, holdsSession: (headers: IncomingHttpHeaders) => sessionOf(headers) !== null };
}

function cookie(headers: IncomingHttpHeaders, value: string): string {
  // A frame on another site gets the cookie only with SameSite=None, which browsers accept only
  // together with Secure.
  const secure = headers["x-forwarded-proto"] === "https";
  const scope = secure ? "SameSite=None; Secure" : "SameSite=Lax";
  return `${WORKSPACE_COOKIE}=${value}; Path=/; HttpOnly; ${scope}`;
}
