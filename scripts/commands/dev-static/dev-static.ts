/*
 * Starts the automation stack around a built page instead of a dev server. main fixes the
 * configuration, creates the state folders and gets the page, and startServices then brings up the
 * agent server, the automation backend, the static server and the ingress in that order. A stop
 * request can arrive during the long waits, so isShuttingDown is asked after them, lest new
 * processes start while the others are being ended.
 */
import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { onStopRequest } from "../../dev-process-utils.ts";
import { preferCheckoutPrograms } from "../../prefer-checkout-programs.ts";
import { startAutomationBackend } from "../../stack/automation-backend.ts";
import { drawBanner } from "../../stack/banner.ts";
import { releaseStaleConversationLeases } from "../../stack/conversation-leases.ts";
import { SHARED_DEFAULTS } from "../../stack/defaults.ts";
import { buildConfig, type LauncherConfig } from "../../stack/launcher-config.ts";
import { c, logService, logStep } from "../../stack/launcher-log.ts";
import { getExtraBackendPort, isPortBusy } from "../../stack/ports.ts";
import { checkPrerequisites, failLaunch, failStart } from "../../stack/prerequisites.ts";
import { getAgentServerBaseUrl } from "../../stack/service-routes.ts";
import {
  isShuttingDown,
  reportAgentServerEnd,
  shutdown,
  waitForService,
} from "../../stack/services.ts";
import { startAgentServer } from "../../stack/start-agent-server.ts";
import { listAgentServerDirectories } from "../../stack/state-directory.ts";
import { startIngress, startStaticFrontend, waitForWebServers } from "../../stack/web-servers.ts";
import { parseStaticStackArgs, type StaticStackArgs } from "./arguments.ts";
import { buildFrontend, getBuildDirectory } from "./static-build.ts";

const TITLE = "Agent Tavrel Static-frontend";

/** The launcher lets the user's own values win, which belong to another stack or port here. */
const DECIDED_HERE = [
  "AUTOMATION_AGENT_SERVER_URL",
  "AUTOMATION_BASE_URL",
  "AUTOMATION_CORS_ORIGINS",
  "AUTOMATION_WORKSPACE_BASE",
];

async function configure(args: StaticStackArgs): Promise<LauncherConfig> {
  // Has to happen before buildConfig, which would otherwise let these values win. The deletion
  // holds for the whole process, so children that inherit its environment don't see them either.
  for (const name of DECIDED_HERE) delete process.env[name];
  const config = await buildConfig(args);
  // These fields stand after the spread, so they replace whatever buildConfig has put there.
  return {
    ...config,
    frontendKind: "static",
    backendBindHost: "0.0.0.0",
    automationDatabase: join(config.stateDir, "automations.db"),
  };
}

/** The new agent server would leave alone whatever a killed one still seems to own. */
async function releaseLeases({ agentServerPort, stateDir }: LauncherConfig): Promise<void> {
  // One answering port is enough to keep all leases, since a lease isn't matched to a port here.
  // The stack's own port is skipped because startServices has just found it free: if that is the
  // default port, only the extra backend's port is asked.
  for (const port of [SHARED_DEFAULTS.ports.agentServer, getExtraBackendPort()]) {
    if (port === agentServerPort || !(await isPortBusy(port))) continue;
    logService(
      "agent-server",
      `Port ${port} answers: its agent server may own conversations here, so all conversation leases are kept`,
      c.yellow,
    );
    return;
  }
  const count = releaseStaleConversationLeases(join(stateDir, "dev_conversations"));
  if (count === 0) return;
  logService(
    "agent-server",
    `Released ${count} stale conversation lease(s) so the new agent-server can resume ownership.`,
    c.dim,
  );
}

async function startServices(config: LauncherConfig): Promise<void> {
  const { agentServerPort, ingressPort, stateDir } = config;
  logStep("3/3", "Starting services...");
  // One may have come while the page was built.
  if (await isPortBusy(agentServerPort)) {
    failLaunch(
      `Port ${agentServerPort} is already in use — another agent-server is running. Stop it (e.g. quit \`npm start\`) before running dev:static.`,
    );
  }
  // Belongs between the port check and the start: no server answers on this stack's port any more,
  // and the new one hasn't yet looked at the leases.
  await releaseLeases(config);

  const agentServer = startAgentServer(config);
  // Set up before the wait, so that an end during startup is reported too.
  reportAgentServerEnd(agentServer);
  const address = `${getAgentServerBaseUrl(config)}/server_info`;
  await waitForService("agent-server", address, 30_000, agentServer);
  // The wait can also be over because the stack is stopping, and then nothing more may be started.
  if (isShuttingDown()) return;
  const automation = startAutomationBackend(config);
  const buildDirectory = getBuildDirectory(config);
  startStaticFrontend(config, buildDirectory, {});
  // A fixed two seconds for the servers started above, with no check of their state. The web
  // servers are waited for only after the ingress has started.
  await pause(2000);
  if (isShuttingDown()) return;
  startIngress(config, {});
  await waitForWebServers(config);
  // Asks the automation backend on its own port, so the answer doesn't depend on the ingress.
  const health = `http://127.0.0.1:${config.autoBackendPort}/api/automation/health`;
  await waitForService("automation", health, 30_000, automation);
  if (isShuttingDown()) return;

  // Comes after all the waits, so the addresses aren't shown while the services are still being
  // waited for.
  const url = `http://localhost:${ingressPort}/`;
  console.log(
    drawBanner(
      `${TITLE} Stack`,
      [
        ["Main UI:", url],
        ["API Docs:", `${url}api/automation/docs`],
      ],
      [
        `State directory: ${stateDir}`,
        `Frontend served from: ${buildDirectory}`,
        "Edit sources, then re-run `npm run dev:static` to rebuild.",
      ],
    ),
  );
}

/** The whole stack with a built page, for networks on which the page's single modules load slowly. */
async function main(): Promise<void> {
  const args = parseStaticStackArgs();
  const config = await configure(args);
  console.log(`\n${c.bold}${c.cyan}${TITLE} Development Stack${c.reset}\n`);
  checkPrerequisites({ uvx: true, packageManager: true, frontendDependencies: false, step: "1/3" });
  const { stateDir } = config;
  // With recursive set, folders left by an earlier run are no error and missing parents are
  // created.
  for (const path of [stateDir, join(stateDir, "storage"), ...listAgentServerDirectories(config)]) {
    mkdirSync(path, { recursive: true });
  }
  await buildFrontend(config, args);
  // buildFrontend also returns normally when a stop request has cut the build short, so there may
  // be no page at this point.
  if (!isShuttingDown()) await startServices(config);
}

// Registered before main, so that a stop request during the build is handled as well.
onStopRequest(() => void shutdown());
preferCheckoutPrograms();
await main().catch(failStart);
