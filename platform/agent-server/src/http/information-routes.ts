import type { ConversationRuntime, ServerInfo } from "@velquin/agent-server-client";
import type { Route } from "./route.ts";

const VERSION = "1.69.0";

const started = Date.now();

/** What everybody may know about this server. */
export function informationRoutes(routes: Route[], environment: NodeJS.ProcessEnv): Route[] {
  const runtime: ConversationRuntime =
    environment.VQ_CONVERSATION_RUNTIME === "docker" ? "docker" : "local";
  const isSelectable = environment.VQ_CONVERSATION_RUNTIME_SELECTABLE === "true";
  const page = describeInHtml(routes);
  const open = (path: string, handle: Route["handle"]): Route => ({
    method: "GET",
    path,
    openTo: "anyone",
    handle,
  });
  return [
    open("/server_info", () => {
      const info: ServerInfo = {
        version: VERSION,
        sdk_version: VERSION,
        tools_version: VERSION,
        workspace_version: VERSION,
        capabilities: [
          "conversation_configuration_additions_v1",
          "conversation_mcp_install_v1",
          "conversation_model_router_routes_v1",
        ],
        conversation_runtime: runtime,
        available_conversation_runtimes: isSelectable ? ["local", "docker"] : [runtime],
        uptime: Math.round((Date.now() - started) / 1000),
      };
      return { json: info };
    }),
    ...["/health", "/ready", "/alive"].map((path) =>
      open(path, () => ({ json: { status: "ok" } })),
    ),
    ...["/docs", "/redoc"].map((path) =>
      open(path, () => ({ headers: { "Content-Type": "text/html; charset=utf-8" }, body: page })),
    ),
    open("/openapi.json", () => ({ json: describeAsOpenApi(routes) })),
  ];
}

function describeInHtml(routes: Route[]): string {
  const lines = routes.map(({ method, path }) => `<li><code>${method} ${path}</code></li>`);
  return `<!doctype html><title>Agent server</title><h1>Agent server ${VERSION}</h1><ul>${lines.join("")}</ul>`;
}

function describeAsOpenApi(routes: Route[]) {
  const paths: Record<string, Record<string, unknown>> = {};
  for (const { method, path } of routes) {
    const parameters = [...path.matchAll(/:(\w+)/g)].map(([, name]) => ({
      name,
      in: "path",
      required: true,
      schema: { type: "string" },
    }));
    const operations = (paths[path.replace(/:(\w+)\*?/g, "{$1}")] ??= {});
    operations[method.toLowerCase()] = { parameters, responses: { default: { description: "" } } };
  }
  return { openapi: "3.1.0", info: { title: "Agent server", version: VERSION }, paths };
}
