import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import { ApiError, type Route } from "../../server-kit/src/http/route.ts";
import { SESSION_COOKIE, type Accounts } from "./accounts.ts";

/** The sign-in of a page that the cloud itself serves. */
export function cookieSignInRoutes(accounts: Accounts): Route[] {
  return [
    jsonRoute("POST", "/api/authenticate", (request) => {
      if (!accounts.holdsSession(request)) throw new ApiError(401, "Not authenticated");
      return { ok: true };
    }),
    jsonRoute("POST", "/api/analytics/events", () => ({ ok: true })),
    {
      method: "GET",
      path: "/login",
      handle: () => ({
        headers: { "Content-Type": "text/html; charset=utf-8" },
        body: LOGIN_PAGE,
      }),
    },
    {
      method: "POST",
      path: "/login",
      handle({ query, headers }) {
        const secure = headers["x-forwarded-proto"] === "https" ? "; Secure" : "";
        const session = `${SESSION_COOKIE}=${accounts.openSession()}`;
        return {
          status: 303,
          headers: {
            "Set-Cookie": `${session}; Path=/; HttpOnly; SameSite=Lax${secure}`,
            Location: ownPath(query.get("returnTo") ?? "/"),
          },
          body: "",
        };
      },
    },
  ];
}

/** Where to go on after the sign-in: never to another host. */
function ownPath(returnTo: string): string {
  const base = "http://cloud";
  if (!URL.canParse(returnTo, base)) return "/";
  const { origin, pathname, search, hash } = new URL(returnTo, base);
  // A path such as "/.//host" comes out with two slashes, which browsers take for a host.
  return origin === base && !pathname.startsWith("//") ? pathname + search + hash : "/";
}

/** The form goes to the address of the page, which holds the way back. */
const LOGIN_PAGE = `<!doctype html>
<html lang="en">
  <meta charset="utf-8" />
  <link rel="icon" href="data:," />
  <title>Velquin Cloud</title>
  <h1>Velquin Cloud</h1>
  <form method="post"><button>Sign in</button></form>
</html>
`;
