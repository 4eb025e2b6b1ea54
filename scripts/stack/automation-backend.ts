/*
 * Starts the automation backend as a child process and derives its arguments, environment and
 * database path from the launcher's config. It also describes the running services for agents and
 * supplies the key with which their commands call the automation API. That key is the session key,
 * which the backend receives both for its own API and for its calls to the agent server. For
 * several settings a non-empty environment variable goes before the config.
 */
import type { ChildProcess } from "node:child_process";
import { dirname, join } from "node:path";
import { bindHostArgs } from "../bind-host.ts";
import {
  buildRuntimeServicesInfo,
  DEVELOPMENT_FRONTEND_KIND,
  type RuntimeServicesInfo,
} from "../runtime-services-info.ts";
import { buildAutomationCommand } from "./automation-command.ts";
import { backendLogLevel, buildBackendLogEnv, uvicornLogLevel } from "./backend-log-level.ts";
import { SHARED_DEFAULTS } from "./defaults.ts";
import type { LauncherConfig } from "./launcher-config.ts";
import { c, logService } from "./launcher-log.ts";
import { AUTOMATION_API_KEY_NAME } from "./seed-automation-secret.ts";
import { getAgentServerBaseUrl } from "./service-routes.ts";
import { spawnService } from "./services.ts";

/**
 * The default lies in the parent of `stateDir`: /data/state and a file name of automation.db give
 * /data/automation.db. Only null or undefined leads to the default.
 */
export function getAutomationDatabasePath({
  automationDatabase,
  stateDir,
}: Pick<LauncherConfig, "automationDatabase" | "stateDir">): string {
  return automationDatabase ?? join(dirname(stateDir), SHARED_DEFAULTS.paths.automationDb);
}

/** The name by which agents reach this machine. */
export function getAgentHostAlias(env: NodeJS.ProcessEnv = process.env): string {
  // Inside a container "localhost" is the container itself, so agents there need Docker's name for
  // the host.
  return env.VQ_CONVERSATION_RUNTIME === "docker" ? "host.docker.internal" : "localhost";
}

export function buildAutomationRuntimeServicesInfo(
  config: LauncherConfig,
  env: NodeJS.ProcessEnv = process.env,
): RuntimeServicesInfo {
  const agentHostAlias = config.agentHostAlias ?? getAgentHostAlias(env);
  const automation =
    env.VQ_CONVERSATION_RUNTIME === "docker"
      ? // Containers reach the backend only through the ingress.
        { url: `http://${agentHostAlias}:${config.ingressPort}` }
      : { port: config.autoBackendPort };
  // Frontend and automation are passed as undefined when they are not launched, so that no port or
  // address is given for them.
  return buildRuntimeServicesInfo({
    mode: config.mode ?? "dev:automation",
    agentHostAlias,
    agentServerPort: config.agentServerPort,
    ingressPort: config.ingressPort,
    frontendPort: config.launchFrontend ? config.frontendPort : undefined,
    frontendKind: config.frontendKind ?? DEVELOPMENT_FRONTEND_KIND,
    automation: config.launchAutomation ? automation : undefined,
  });
}

/** Gives the commands that agents run the key of the automation API. */
export function buildAgentServerAutomationEnv({
  sessionApiKey,
}: Pick<LauncherConfig, "sessionApiKey">): Record<string, string> {
  // Must stay the value that `buildAutomationEnv` sets as AUTOMATION_LOCAL_API_KEY, or the agents'
  // key would not match the backend's.
  return { [AUTOMATION_API_KEY_NAME]: sessionApiKey };
}

export function buildAutomationLogArgs(
  {
    autoBackendPort,
    backendBindHost,
    verbose,
  }: Pick<LauncherConfig, "autoBackendPort" | "backendBindHost" | "verbose">,
  env: NodeJS.ProcessEnv = process.env,
): string[] {
  // The web server refuses names that it does not know, hence the mapping: the default "WARNING"
  // becomes "warning", and so does "WARN".
  const level = uvicornLogLevel(backendLogLevel(verbose, env));
  const address = [...bindHostArgs(backendBindHost), "--port", String(autoBackendPort)];
  return [...address, "--log-level", level];
}

/** The web UI may also be opened on the frontend's own port. */
export function buildAutomationCorsOrigins({
  ingressPort,
  frontendPort,
}: Pick<LauncherConfig, "ingressPort" | "frontendPort">): string {
  return [ingressPort, frontendPort]
    .flatMap((port) => [`http://localhost:${port}`, `http://127.0.0.1:${port}`])
    .join(",");
}

export function buildAutomationTelemetryEnv(
  env: NodeJS.ProcessEnv = process.env,
): Record<string, string> {
  const defaults = SHARED_DEFAULTS.telemetry;
  // A key set by the user counts even under WEBUI_DO_NOT_TRACK, which withholds only the default
  // one.
  const key =
    env.AUTOMATION_POSTHOG_API_KEY ||
    env.WEBUI_POSTHOG_API_KEY ||
    (env.WEBUI_DO_NOT_TRACK === "1" ? "" : defaults.posthogApiKey);
  // A host without a key is not passed on: the two variables are set together or not at all.
  if (!key) return {};
  return {
    AUTOMATION_POSTHOG_API_KEY: key,
    AUTOMATION_POSTHOG_HOST:
      env.AUTOMATION_POSTHOG_HOST || env.WEBUI_POSTHOG_HOST || defaults.posthogHost,
  };
}

function buildAutomationEnv(
  config: LauncherConfig,
  env: NodeJS.ProcessEnv = process.env,
): Record<string, string> {
  const { stateDir, sessionApiKey } = config;
  const sandboxAgentServerUrl =
    env.AUTOMATION_SANDBOX_AGENT_SERVER_URL || config.sandboxAgentServerUrl;
  return {
    PYTHONUTF8: "1",
    ...buildBackendLogEnv({ verbose: config.verbose, automation: true }, env),
    VELQUIN_REMOTE_WS_READY_REQUIRED: env.VELQUIN_REMOTE_WS_READY_REQUIRED || "false",
    AUTOMATION_AGENT_SERVER_URL: env.AUTOMATION_AGENT_SERVER_URL || getAgentServerBaseUrl(config),
    ...(sandboxAgentServerUrl && { AUTOMATION_SANDBOX_AGENT_SERVER_URL: sandboxAgentServerUrl }),
    AUTOMATION_AGENT_SERVER_API_KEY: sessionApiKey,
    AUTOMATION_DB_URL: `sqlite+aiosqlite:///${getAutomationDatabasePath(config)}`,
    AUTOMATION_BASE_URL:
      env.AUTOMATION_BASE_URL ||
      `http://${config.automationApiHost ?? "localhost"}:${config.ingressPort}`,
    AUTOMATION_WORKSPACE_BASE:
      env.AUTOMATION_WORKSPACE_BASE ||
      (config.automationWorkspaceBase ?? join(stateDir, "workspaces")),
    AUTOMATION_LOCAL_API_KEY: sessionApiKey,
    ...buildAutomationTelemetryEnv(env),
    ...(config.automationKvSecret && { AUTOMATION_KV_SECRET: config.automationKvSecret }),
    AUTOMATION_CORS_ORIGINS: env.AUTOMATION_CORS_ORIGINS || buildAutomationCorsOrigins(config),
    FILE_STORE: "local",
    LOCAL_STORAGE_PATH: join(stateDir, "storage"),
    VELQUIN_SUPPRESS_BANNER: "1",
  };
}

export function startAutomationBackend(config: LauncherConfig): ChildProcess {
  logService("automation", `Starting on port ${config.autoBackendPort}...`, c.green);
  // Called without an environment, like the two builders below, so all three read the same
  // `process.env`.
  const { command, args, source } = buildAutomationCommand();
  logService("automation", `Using ${source}`, c.dim);
  // The address and log level must come last: after the name of the app they are read by uvicorn,
  // not by uv or uvx.
  return spawnService("automation", command, [...args, ...buildAutomationLogArgs(config)], {
    env: buildAutomationEnv(config),
    cwd: config.stateDir,
    color: c.green,
  });
}
