/*
 * Builds the routes that tell about the server itself: its versions and abilities, whether it is
 * alive, and the description of its API. They are open to anyone, so nothing confidential belongs
 * in their answers. The answers are put together at each request, from the routes handed in and
 * the time since this module was loaded.
 */
import type { IncomingHttpHeaders } from "node:http";
import type { ServerInfo } from "@velquin/agent-server-client";
import about from "../../package.json" with { type: "json" };
import { describeApi, describeApiAsPage } from "../../../server-kit/src/http/describe-api.ts";
import type { Route } from "../../../server-kit/src/http/route.ts";

export const VERSION = about.version;

/**
 * Taken when the module is loaded, not when the server begins to listen.
 */
const started = Date.now();

/**
 * What everybody may know about this server. The address of the apps' views depends on the name by which
 * it was called.
 */
export function informationRoutes(
  routes: Route[],
  appViewsAddress: (headers: IncomingHttpHeaders) => string,
): Route[] {
  // Holds the caller's own list, not a copy. The routes returned below are described only if the
  // caller has put them into that list.
  const api = { title: "Agent server", version: VERSION, routes };
  const open = (path: string, handle: Route["handle"]): Route => ({
    method: "GET",
    path,
    openTo: "anyone",
    handle,
  });
  return [
    open("/server_info", ({ headers }) => {
      // The uptime is in whole seconds: 90,400 ms give 90.
      const info: ServerInfo = {
        version: VERSION,
        sdk_version: VERSION,
        tools_version: VERSION,
        workspace_version: VERSION,
        capabilities: [
          "conversation_configuration_additions_v1",
          "conversation_mcp_install_v1",
          "conversation_model_router_routes_v1",
          "tavrel_app_backend_bridge_v1",
          "tavrel_app_backend_secret_grants_v1",
          "tavrel_app_backend_enable_lifecycle_v1",
        ],
        app_backend_ingress_url: appViewsAddress(headers),
        // Containers are not offered, whatever the environment says: there are none here.
        conversation_runtime: "local",
        available_conversation_runtimes: ["local"],
        uptime: Math.round((Date.now() - started) / 1000),
      };
      return { json: info };
    }),
    ...["/health", "/ready", "/alive"].map((path) =>
      open(path, () => ({ json: { status: "ok" } })),
    ),
    ...["/docs", "/redoc"].map((path) =>
      open(path, () => ({
        headers: { "Content-Type": "text/html; charset=utf-8" },
        body: describeApiAsPage(api),
      })),
    ),
    open("/openapi.json", () => ({ json: describeApi(api) })),
  ];
}
