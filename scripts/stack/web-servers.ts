/*
 * Starts the static server, the ingress and the development web server as child processes, and
 * waits until their ports are taken. Small builders turn the launcher's settings into arguments,
 * and the static server and the ingress share most of them. Session keys travel in the environment
 * instead. The static and development servers first ask one common policy whether their page may
 * hold the key, while the ingress gets it for the bridge. The wait belongs after the starts, since
 * it only looks at ports.
 */
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { applySessionKeyPolicy, bindHostArgs, type SessionKeyPolicy } from "../bind-host.ts";
import { buildNodeCommand } from "../node-program.ts";
import { buildAutomationRuntimeServicesInfo } from "./automation-backend.ts";
import { buildPackageScriptCommand } from "./development-tools.ts";
import type { LauncherConfig } from "./launcher-config.ts";
import { c, logService } from "./launcher-log.ts";
import { isPortBusy } from "./ports.ts";
import { getLocalServiceRoutes, getRejectPrefixes, getServedVSCodePath } from "./service-routes.ts";
import { isShuttingDown, spawnService, type ServiceHooks } from "./services.ts";

const LISTEN_MS = 20_000;

export function buildRouteArgs(routes: [prefix: string, upstream: string][]): string[] {
  return routes.flatMap(([prefix, upstream]) => ["--route", `${prefix}=${upstream}`]);
}

export function buildRejectPrefixArgs(prefixes: string[]): string[] {
  return prefixes.flatMap((prefix) => ["--reject-prefix", prefix]);
}

/**
 * Gives the flag together with its value or nothing at all, so a config without a served editor
 * path never leaves a flag that would swallow the next argument.
 */
export function getVSCodeAdvertiseArgs(config: LauncherConfig): string[] {
  const path = getServedVSCodePath(config);
  return path ? ["--vscode-base-path", path] : [];
}

/** The editor's address carries a token made from the session key: no page may send it on. */
export function getNoReferrerPrefixArgs(config: LauncherConfig): string[] {
  const path = getServedVSCodePath(config);
  return path ? ["--no-referrer-prefix", path] : [];
}

/**
 * Null means that no frontend is launched; the ingress then starts without --default.
 */
export function getFrontendBackend(
  config: Pick<LauncherConfig, "launchFrontend" | "frontendPort">,
): string | null {
  return config.launchFrontend ? `http://localhost:${config.frontendPort}` : null;
}

/**
 * The description goes along as one JSON argument. Without a local agent server the flag is left
 * out altogether.
 */
function getRuntimeServicesArgs(config: LauncherConfig): string[] {
  if (!config.launchAgentServer) return [];
  const info = buildAutomationRuntimeServicesInfo(config);
  return ["--runtime-services-info", JSON.stringify(info)];
}

/**
 * At most one bridge to managed agents, on the server that the browser reaches, and only behind the
 * session key: without it any local process could use the sign-in, an agent's shell included.
 */
export function buildDravWebEnv(
  role: "static" | "ingress",
  config: Pick<LauncherConfig, "dravWebBridge" | "sessionApiKey" | "secretKey" | "stateDir">,
): NodeJS.ProcessEnv {
  const { dravWebBridge, sessionApiKey, secretKey, stateDir } = config;
  // An empty key switches the bridge off just as an explicit false does. An undefined
  // dravWebBridge leaves it on, which is why the comparison is with false.
  if (role === "static" || dravWebBridge === false || !sessionApiKey) return { DRAV_WEB: "0" };
  // Spreading an empty string adds nothing, so an empty state directory or secret key sets no
  // variable instead of an empty one.
  return {
    DRAV_TOKEN: process.env.DRAV_TOKEN,
    DRAV_WEB_KEY: sessionApiKey,
    ...(stateDir && { DRAV_STATE_DIR: stateDir }),
    ...(secretKey && { VQ_SECRET_KEY: secretKey }),
  };
}

/** Whether the page that a server hands out may hold the session key. */
function decideSessionKey(name: string, config: LauncherConfig): SessionKeyPolicy {
  const { launchAgentServer, isPublic } = config;
  return applySessionKeyPolicy({
    host: config.bindHost,
    allowLanSessionKey: config.allowLanSessionKey,
    sessionApiKey: launchAgentServer && !isPublic ? config.sessionApiKey : null,
    authRequired: launchAgentServer && isPublic,
    warn: (message) => logService(name, message, c.yellow),
  });
}

export function startStaticFrontend(
  config: LauncherConfig,
  staticDirectory: string,
  hooks: ServiceHooks,
): void {
  logService("static", `Starting on port ${config.frontendPort}...`, c.magenta);
  logService("static", `Serving from: ${staticDirectory}`, c.dim);
  const policy = decideSessionKey("static", config);
  const basePath = process.env.WEBUI_BASE_PATH;
  // The flag for a key on the local network needs both the setting and a key that the policy has
  // let through. An empty WEBUI_BASE_PATH counts as unset.
  const args = [
    "--dir",
    staticDirectory,
    "--port",
    String(config.frontendPort),
    ...bindHostArgs(config.bindHost),
    ...(basePath ? ["--base-path", basePath] : []),
    ...(policy.sessionApiKey && config.allowLanSessionKey ? ["--allow-lan-session-key"] : []),
    ...(policy.authRequired ? ["--auth-required"] : []),
    ...getRuntimeServicesArgs(config),
    ...buildRouteArgs(getLocalServiceRoutes(config)),
    ...getVSCodeAdvertiseArgs(config),
    ...getNoReferrerPrefixArgs(config),
    ...buildRejectPrefixArgs(getRejectPrefixes(config)),
  ];
  const node = buildNodeCommand(join(config.tavrelPath, "scripts", "static-server.ts"));
  spawnService("static", node.command, [...node.args, ...args], {
    ...hooks,
    // In the environment, since process listings show arguments; empty it clears an inherited key.
    env: {
      ...buildDravWebEnv("static", config),
      SESSION_API_KEY: policy.sessionApiKey ?? "",
    },
    cwd: config.tavrelPath,
    color: c.magenta,
  });
}

/**
 * The ingress gets the same service routes as the static server, and the launched frontend as its
 * default. It asks no policy about the page's key; the session key reaches it through
 * buildDravWebEnv.
 */
export function startIngress(config: LauncherConfig, hooks: ServiceHooks): void {
  logService("ingress", `Starting on port ${config.ingressPort}...`, c.yellow);
  const frontend = getFrontendBackend(config);
  const args = [
    "--port",
    String(config.ingressPort),
    ...bindHostArgs(config.bindHost),
    ...getRuntimeServicesArgs(config),
    ...buildRouteArgs(getLocalServiceRoutes(config)),
    ...getNoReferrerPrefixArgs(config),
    ...(frontend ? ["--default", frontend] : []),
  ];
  const node = buildNodeCommand(join(config.tavrelPath, "scripts", "ingress.ts"));
  spawnService("ingress", node.command, [...node.args, ...args], {
    ...hooks,
    env: buildDravWebEnv("ingress", config),
    cwd: config.tavrelPath,
    color: c.yellow,
  });
}

/** Where the development web server sends backend requests. */
export function buildDevServerBackendEnv(
  config: Pick<LauncherConfig, "launchAgentServer" | "frontendOnly" | "ingressPort">,
  env: NodeJS.ProcessEnv = process.env,
): Record<string, string> {
  // With a local agent server the requests go through the ingress, and the WEBUI_BACKEND variables
  // of the environment are not consulted.
  if (config.launchAgentServer) return { WEBUI_BACKEND_HOST: `127.0.0.1:${config.ingressPort}` };
  const backend = env.WEBUI_BACKEND_BASE_URL;
  const usesTls = backend?.startsWith("https://") && env.WEBUI_USE_TLS === undefined;
  return {
    WEBUI_BACKEND_HOST:
      env.WEBUI_BACKEND_HOST ?? (backend?.replace(/^https?:\/\//, "") || "127.0.0.1:8000"),
    ...(config.frontendOnly && usesTls && { WEBUI_USE_TLS: "true" }),
  };
}

/**
 * A withheld key is passed as an empty string, whereas other settings that do not apply are left
 * out. The two editor variables come together or not at all.
 */
export function buildDevServerEnv(config: LauncherConfig): Record<string, string> {
  const policy = decideSessionKey("dev-server", config);
  const editorPath = getServedVSCodePath(config);
  return {
    ...buildDevServerBackendEnv(config),
    WEBUI_FRONTEND_PORT: String(config.frontendPort),
    WEBUI_BIND_HOST: config.bindHost,
    ...(config.frontendWorkingDir && { WEBUI_WORKING_DIR: config.frontendWorkingDir }),
    ...(editorPath && {
      WEBUI_VSCODE_BASE_PATH: editorPath,
      WEBUI_VSCODE_TARGET: `http://127.0.0.1:${config.vscodePort}`,
    }),
    ...(policy.authRequired && { WEBUI_AUTH_REQUIRED: "true" }),
    WEBUI_SESSION_API_KEY: policy.sessionApiKey ?? "",
  };
}

/** Serves the web UI from its sources. Not supervised: whoever works on it sees it end. */
export function startDevServer(config: LauncherConfig): void {
  logService("dev-server", `Starting on port ${config.frontendPort}...`, c.magenta);
  const { command, args } = buildPackageScriptCommand("dev:frontend");
  spawnService("dev-server", command, args, {
    env: buildDevServerEnv(config),
    cwd: config.tavrelPath,
    color: c.magenta,
  });
}

/** Resolves once the web servers listen and have said so, or when they take too long. */
export async function waitForWebServers(config: LauncherConfig): Promise<void> {
  const { bindHost, frontendPort, ingressPort, launchFrontend } = config;
  // The frontend's port counts only if a frontend was launched; otherwise nothing would take it
  // and the wait would last until the deadline.
  const ports = launchFrontend ? [ingressPort, frontendPort] : [ingressPort];
  const deadline = Date.now() + LISTEN_MS;
  // Listening, a shutdown and the deadline all end the loop in the same way, and the caller is not
  // told which it was.
  for (let listening = false; !listening && !isShuttingDown() && Date.now() < deadline;) {
    const busy = await Promise.all(ports.map((port) => isPortBusy(port, bindHost)));
    listening = !busy.includes(false);
    // Also after the last one: what it says comes through a pipe.
    await pause(100);
  }
}
