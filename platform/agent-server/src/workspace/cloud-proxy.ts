import { forward, ProxyRequest } from "../../../server-kit/src/http/forward.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import { withoutCookies } from "../../../server-kit/src/http/read-cookie.ts";
import type { Route } from "../../../server-kit/src/http/route.ts";
import { WORKSPACE_COOKIE } from "./workspace-sessions.ts";

/** Lets a page reach a cloud that answers only its own pages. */
export const cloudProxyRoute: Route = {
  method: "POST",
  path: "/api/cloud-proxy",
  async handle(request) {
    const wanted = await readBody(request, ProxyRequest);
    const { headers, signal } = request;
    const cookie = withoutCookies(headers.cookie, [WORKSPACE_COOKIE]) ?? undefined;
    return forward(wanted, { headers: { ...headers, cookie }, signal });
  },
};
