import type { LauncherConfig } from "./launcher-config.ts";

export const AUTOMATION_ROUTE_PREFIX = "/api/automation";

export const AGENT_SERVER_ROUTE_PREFIXES = [
  "/api",
  "/sockets",
  "/server_info",
  "/health",
  "/ready",
  "/alive",
  "/docs",
  "/redoc",
  "/openapi.json",
];

type RouteConfig = Pick<
  LauncherConfig,
  | "agentServerPort"
  | "autoBackendPort"
  | "launchAgentServer"
  | "launchAutomation"
  | "vscodeBasePath"
  | "vscodePort"
>;

// The backends bind the IPv4 address; "localhost" may mean ::1 first.
const loopback = (port: number) => `http://127.0.0.1:${port}`;

export function getAgentServerBaseUrl({
  agentServerPort,
}: Pick<LauncherConfig, "agentServerPort">): string {
  return loopback(agentServerPort);
}

/** The editor's prefix where the stack serves the editor: whoever routes it may also advertise it. */
export function getServedVSCodePath({
  launchAgentServer,
  vscodeBasePath,
}: Pick<LauncherConfig, "launchAgentServer" | "vscodeBasePath">): string | null {
  return launchAgentServer && vscodeBasePath ? vscodeBasePath : null;
}

/** Path prefixes with the backends behind them. The prefixes are kept on the way through. */
export function getLocalServiceRoutes(config: RouteConfig): [prefix: string, upstream: string][] {
  const routes: [string, string][] = [];
  if (config.launchAutomation) {
    routes.push([AUTOMATION_ROUTE_PREFIX, loopback(config.autoBackendPort)]);
  }
  if (config.launchAgentServer) {
    const upstream = getAgentServerBaseUrl(config);
    for (const prefix of AGENT_SERVER_ROUTE_PREFIXES) routes.push([prefix, upstream]);
  }
  const editor = getServedVSCodePath(config);
  if (editor) routes.push([editor, loopback(config.vscodePort)]);
  return routes;
}

/** Backend paths without a backend: they get a refusal, never the web UI's page. */
export function getRejectPrefixes({
  launchAutomation,
  launchAgentServer,
  vscodeBasePath,
}: RouteConfig): string[] {
  const prefixes = launchAutomation ? [] : [AUTOMATION_ROUTE_PREFIX];
  if (!launchAgentServer) {
    prefixes.push(...AGENT_SERVER_ROUTE_PREFIXES);
    if (vscodeBasePath) prefixes.push(vscodeBasePath);
  }
  return prefixes;
}
