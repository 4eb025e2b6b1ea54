import type { ChildProcess } from "node:child_process";
import { existsSync, mkdirSync } from "node:fs";
import { dirname, join, resolve } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { onStopRequest } from "./dev-process-utils.ts";
import { fileLog } from "./logger.ts";
import { isStartedProgram } from "./node-program.ts";
import { DEVELOPMENT_FRONTEND_KIND } from "./runtime-services-info.ts";
import { validateLocalAgentServerPath } from "./stack/agent-server-command.ts";
import {
  getAgentHostAlias,
  getAutomationDatabasePath,
  startAutomationBackend,
} from "./stack/automation-backend.ts";
import { validateLocalAutomationPath } from "./stack/automation-command.ts";
import { resolveAutomationKvSecret } from "./stack/automation-kv-secret.ts";
import { printBanner } from "./stack/banner.ts";
import { parseArgs, type LauncherArgs } from "./stack/launcher-arguments.ts";
import { buildConfig, type LauncherConfig } from "./stack/launcher-config.ts";
import { c, logService, logStep } from "./stack/launcher-log.ts";
import { checkPrerequisites, failLaunch, failStart, requireValid } from "./stack/prerequisites.ts";
import { seedAutomationSecret } from "./stack/seed-automation-secret.ts";
import { getAgentServerBaseUrl } from "./stack/service-routes.ts";
import {
  isShuttingDown,
  reportAgentServerEnd,
  setServiceLogListener,
  shutdown,
  superviseService,
  waitForService,
  watchAutomationStartup,
  type OnStackFailure,
  type ServiceLogListener,
} from "./stack/services.ts";
import { startAgentServer } from "./stack/start-agent-server.ts";
import { APPLICATION_DIRECTORY, listAgentServerDirectories } from "./stack/state-directory.ts";
import {
  startDevServer,
  startIngress,
  startStaticFrontend,
  waitForWebServers,
} from "./stack/web-servers.ts";

// The other launchers find the pieces of the stack here.
export * from "./stack/automation-backend.ts";
export * from "./stack/automation-command.ts";
export * from "./stack/automation-kv-secret.ts";
export * from "./stack/launcher-config.ts";
export * from "./stack/launcher-log.ts";
export { commandExists } from "./stack/prerequisites.ts";
export * from "./stack/service-routes.ts";
export * from "./stack/services.ts";
export * from "./stack/web-servers.ts";

export type LauncherOptions = {
  bannerTitle?: string;
  /** Replaces the start of the agent server. The wait for it ends with the returned process. */
  startAgentServer?: (config: LauncherConfig) => ChildProcess | void;
  /** Runs once the directories exist and before anything has started. */
  extraPrereqs?: (config: LauncherConfig) => Promise<void> | void;
  frontendWorkingDir?: string;
  automationWorkspaceBase?: string;
  automationApiHost?: string;
  sandboxAgentServerUrl?: string;
  /** Decides between the built web UI and the development server, whatever the flags say. */
  staticMode?: boolean;
  /** Whether the ingress may host the bridge to managed agents. */
  dravWebBridge?: boolean;
  /** Static mode when no flag decides. */
  defaultStaticMode?: boolean;
  buildStaticFrontend?: (config: LauncherConfig, args: LauncherArgs) => Promise<void> | void;
  staticDir?: string;
  agentHostAlias?: string;
  /** Label of the launch in the description that agents get. */
  mode?: string;
  isPublic?: boolean;
  skipPackageManagerCheck?: boolean;
  agentServerReadyTimeoutMs?: number;
  onServiceLog?: ServiceLogListener;
  /** Every service has been stopped, because the stack cannot go on. May come after the start. */
  onStackFailure?: OnStackFailure;
};

/** For the frontend to bind before the ingress asks for it. */
const FRONTEND_START_MS = 2000;

function ensureDirectories(config: LauncherConfig): void {
  const { stateDir } = config;
  const directories = [stateDir];
  if (!config.frontendOnly) directories.push(join(stateDir, "storage"));
  if (config.launchAgentServer) directories.push(...listAgentServerDirectories(config));
  if (config.launchAutomation) directories.push(dirname(getAutomationDatabasePath(config)));
  for (const directory of directories) mkdirSync(directory, { recursive: true });
}

function chooseStaticMode(options: LauncherOptions, args: LauncherArgs): boolean {
  if (options.staticMode !== undefined) return options.staticMode;
  return !args.dynamic && (args.static || (options.defaultStaticMode ?? false));
}

function printTitle(title: string): void {
  console.log(`\n${c.bold}${c.cyan}${title}${c.reset}\n`);
  fileLog("info", title);
}

/** Refuses what would fail later, before a port is probed or a key written. */
function checkLaunch(options: LauncherOptions, args: LauncherArgs, isStatic: boolean): void {
  const buildsFrontend = (!isStatic && !args.backendOnly) || Boolean(options.buildStaticFrontend);
  checkPrerequisites({
    uvx: !args.frontendOnly,
    packageManager: buildsFrontend && !options.skipPackageManagerCheck,
    frontendDependencies: buildsFrontend,
  });
  if (args.frontendOnly) return;
  const { VQ_AGENT_SERVER_LOCAL_PATH: agentServer, VQ_AUTOMATION_LOCAL_PATH: automation } =
    process.env;
  if (agentServer) requireValid(() => validateLocalAgentServerPath(agentServer));
  if (automation && !args.automationGitRef) {
    requireValid(() => validateLocalAutomationPath(automation));
  }
}

async function completeConfig(
  options: LauncherOptions,
  args: LauncherArgs,
  isStatic: boolean,
): Promise<LauncherConfig> {
  const config = await buildConfig(args);
  return {
    ...config,
    frontendWorkingDir: options.frontendWorkingDir || config.frontendWorkingDir,
    automationWorkspaceBase: options.automationWorkspaceBase || undefined,
    automationApiHost: options.automationApiHost || undefined,
    sandboxAgentServerUrl: options.sandboxAgentServerUrl || undefined,
    mode: options.mode ?? "dev:automation",
    dravWebBridge: options.dravWebBridge ?? true,
    agentHostAlias: options.agentHostAlias ?? getAgentHostAlias(),
    frontendKind: isStatic ? "static" : DEVELOPMENT_FRONTEND_KIND,
  };
}

/**
 * Starts the services one after the other; tells whether the agent server has answered. A stop may be
 * asked for at any time, and nothing may start after it.
 */
async function startServices(
  config: LauncherConfig,
  staticDir: string,
  options: LauncherOptions,
): Promise<boolean> {
  const { agentServerReadyTimeoutMs = 60_000, onStackFailure = () => process.exit(1) } = options;
  let agentServerReady = false;
  let automation: ChildProcess | undefined;
  if (isShuttingDown()) return false;
  if (config.launchAgentServer) {
    const child = (options.startAgentServer ?? startAgentServer)(config) ?? undefined;
    if (child) reportAgentServerEnd(child);
    const url = `${getAgentServerBaseUrl(config)}/server_info`;
    agentServerReady = await waitForService("agent-server", url, agentServerReadyTimeoutMs, child);
  }
  if (config.launchAutomation) {
    if (agentServerReady) await seedAutomationSecret(config);
    else logService("secrets", "Skipping secret seeding - agent-server not ready", c.yellow);
    if (isShuttingDown()) return false;
    automation = startAutomationBackend(config);
  }
  if (config.launchFrontend && config.frontendKind === "static") {
    superviseService("static", (hooks) => startStaticFrontend(config, staticDir, hooks), {
      onFailure: onStackFailure,
    });
  } else if (config.launchFrontend) {
    startDevServer(config);
  }
  await pause(FRONTEND_START_MS);
  superviseService("ingress", (hooks) => startIngress(config, hooks), {
    onFailure: onStackFailure,
  });
  const goesOn = automation
    ? watchAutomationStartup(config, automation, agentServerReadyTimeoutMs, onStackFailure)
    : Promise.resolve(true);
  await waitForWebServers(config);
  if (isShuttingDown()) return false;
  // The last that a start says, so that the address stays in sight.
  void goesOn.then((isSo) => isSo && printBanner(config));
  return agentServerReady;
}

/**
 * Starts the local stack and returns once it is up: the backends, the web UI, and the ingress that
 * puts them behind one address. Reads the command line and the environment of this process.
 */
export async function main(
  options: LauncherOptions = {},
): Promise<{ config: LauncherConfig; agentServerReady: boolean }> {
  const { bannerTitle = "Agent Tavrel + Automation Development Stack" } = options;
  setServiceLogListener(options.onServiceLog);
  const args = parseArgs();
  args.public = options.isPublic ?? args.public;
  const isStatic = chooseStaticMode(options, args);
  const staticDir = resolve(
    options.staticDir || args.staticDir || join(APPLICATION_DIRECTORY, "build"),
  );
  printTitle(isStatic && !args.backendOnly ? `${bannerTitle} (Static)` : bannerTitle);

  checkLaunch(options, args, isStatic);
  const config = await completeConfig(options, args, isStatic);
  ensureDirectories(config);
  await options.extraPrereqs?.(config);
  if (config.launchAutomation) config.automationKvSecret = resolveAutomationKvSecret(config);
  if (config.launchFrontend && isStatic) {
    await options.buildStaticFrontend?.(config, args);
    if (!existsSync(join(staticDir, "index.html"))) {
      failLaunch(
        `There is no page to serve in ${staticDir}. "npm run build:app" builds one into build/.`,
      );
    }
  }

  logStep("2/2", "Starting services...");
  return { config, agentServerReady: await startServices(config, staticDir, options) };
}

/** Runs the stack as the program of a terminal, where a failed start ends with its message. */
export async function runInTerminal(options?: LauncherOptions): Promise<void> {
  try {
    await main(options);
  } catch (error) {
    failStart(error);
  }
}

onStopRequest(() => void shutdown());

if (isStartedProgram(import.meta.filename)) await runInTerminal();
