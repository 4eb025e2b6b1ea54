/*
 * Works out the settled configuration of the stack from the parsed flags and the environment. It
 * first applies flags to the environment and rejects impossible combinations, then checks the
 * fixed ports, and only after that resolves the state directory, keys and bind address. The
 * frontend and the app views come last, because they may move to another port and have to avoid
 * those already given away. The environment passed in is changed on the way, which later readers
 * of it depend on.
 */
import { isLoopbackBind, resolveBindHost } from "../bind-host.ts";
import { buildSafeDevConfig } from "../dev-safe.ts";
import type { FrontendKind } from "../runtime-services-info.ts";
import { SHARED_DEFAULTS } from "./defaults.ts";
import type { LauncherArgs } from "./launcher-arguments.ts";
import { c, logError, logService, logStep } from "./launcher-log.ts";
import { assertPortsFree, readPort, resolveFrontendPort, type NamedPort } from "./ports.ts";
import { APPLICATION_DIRECTORY, resolveStateDirectory } from "./state-directory.ts";

const DEFAULT_INGRESS_PORT = 8000;
const DEFAULT_FRONTEND_PORT = 3001;

export type LauncherConfig = {
  ingressPort: number;
  agentServerPort: number;
  autoBackendPort: number;
  frontendPort: number;
  vscodePort: number;
  vscodeBasePath: string;
  /** Where the agent server shows the views of apps, which must not share the page's origin. */
  appViewsPort: number;
  /** The application directory. */
  tavrelPath: string;
  stateDir: string;
  tmuxTmpDir: string;
  /** Unknown where the backend may run on another machine. */
  frontendWorkingDir?: string;
  /** One key for both backends. */
  sessionApiKey: string;
  secretKey: string;
  isPublic: boolean;
  allowLanSessionKey: boolean;
  frontendOnly: boolean;
  backendOnly: boolean;
  /**
   * The three launch fields follow from frontendOnly and backendOnly: each of those two switches
   * off the other side, and without them everything starts.
   */
  launchFrontend: boolean;
  launchAgentServer: boolean;
  launchAutomation: boolean;
  verbose: boolean;
  bindHost: string;

  // Added by the launcher's entry.
  mode?: string;
  dravWebBridge?: boolean;
  agentHostAlias?: string;
  frontendKind?: FrontendKind;
  /** The address on which both backends listen; this machine's own unless given. */
  backendBindHost?: string;
  automationDatabase?: string;
  automationKvSecret?: string;
  automationWorkspaceBase?: string;
  automationApiHost?: string;
  sandboxAgentServerUrl?: string;
};

/** A flag outranks what is left in the user's shell. The services inherit the changes. */
function applyAutomationFlags(args: Partial<LauncherArgs>, env: NodeJS.ProcessEnv): void {
  if (args.automationGitRef) {
    env.VQ_AUTOMATION_GIT_REF = args.automationGitRef;
    if (env.VQ_AUTOMATION_LOCAL_PATH) {
      logStep(
        "automation",
        `--automation-ref ${args.automationGitRef} overrides VQ_AUTOMATION_LOCAL_PATH (${env.VQ_AUTOMATION_LOCAL_PATH})`,
      );
      // A local checkout wins over a git ref when the automation command is built, so the ref from
      // the flag would have no effect while this variable is set.
      delete env.VQ_AUTOMATION_LOCAL_PATH;
    }
  }
  if (args.automationRepo) env.VQ_AUTOMATION_REPO = args.automationRepo;
}

function requirePublicKey(env: NodeJS.ProcessEnv): void {
  // An empty value counts as missing too.
  if (env.LOCAL_BACKEND_API_KEY) return;
  logError(
    "PUBLIC MODE requires LOCAL_BACKEND_API_KEY environment variable.\n  LOCAL_BACKEND_API_KEY=<key> npm start -- --public",
  );
  process.exit(1);
}

function chooseBindHost(args: Partial<LauncherArgs>, env: NodeJS.ProcessEnv): string {
  // A container with a network of its own cannot reach the loopback address of its host. Where
  // conversations may run in Docker, the default is therefore all interfaces; --host or
  // VQ_BIND_HOST can still narrow it.
  const containersConnect =
    env.VQ_CONVERSATION_RUNTIME === "docker" || env.VQ_CONVERSATION_RUNTIME_SELECTABLE === "1";
  const bindHost = resolveBindHost(
    args.host,
    env.VQ_BIND_HOST?.trim() || (containersConnect ? "0.0.0.0" : null),
  );
  // Only tells the user. It stays quiet in public mode, which has its own message, and when
  // --allow-lan-session-key has asked for the key in the page.
  if (!isLoopbackBind(bindHost) && !args.public && !args.allowLanSessionKey) {
    logService(
      "auth",
      `Bind host ${bindHost} is not loopback — session key will not be injected into HTML`,
      c.yellow,
    );
  }
  return bindHost;
}

async function chooseFrontendPort(
  preferred: number,
  bindHost: string,
  reservedPorts: number[],
): Promise<number> {
  // Unlike the fixed ports, a taken frontend port is no reason to stop: another one is used, and
  // the change is logged.
  const port = await resolveFrontendPort(preferred, { bindHost, reservedPorts });
  if (port !== preferred) {
    logService("ports", `Frontend port ${preferred} is taken — using ${port}`, c.yellow);
  }
  return port;
}

/**
 * Decides everything that the stack needs before it starts, and refuses ports that are taken: that
 * is how a second stack on the machine is noticed.
 */
export async function buildConfig(
  args: Partial<LauncherArgs>,
  env: NodeJS.ProcessEnv = process.env,
): Promise<LauncherConfig> {
  // Has to come before the environment is copied for buildSafeDevConfig, so that the copy contains
  // the changed values.
  applyAutomationFlags(args, env);
  const {
    public: isPublic = false,
    frontendOnly = false,
    backendOnly = false,
    verbose = false,
    allowLanSessionKey = false,
  } = args;
  // Together they would turn off the frontend and both backends, leaving an ingress with nothing
  // behind it.
  if (frontendOnly && backendOnly) {
    throw new Error("--frontend-only and --backend-only cannot be used together");
  }
  if (isPublic && frontendOnly) {
    throw new Error("--public cannot be used with --frontend-only");
  }
  if (isPublic) requirePublicKey(env);

  // A --port value that is no valid port has become null during parsing, so it falls through to
  // PORT and then to the default.
  const ingressPort = args.port ?? readPort(env.PORT) ?? DEFAULT_INGRESS_PORT;
  const agentServerPort =
    readPort(env.VQ_TAVREL_SAFE_BACKEND_PORT) ?? SHARED_DEFAULTS.ports.agentServer;
  const autoBackendPort =
    readPort(env.VQ_TAVREL_SAFE_AUTOMATION_PORT) ?? SHARED_DEFAULTS.ports.automation;
  const preferredFrontendPort = readPort(env.VQ_TAVREL_SAFE_FRONTEND_PORT) ?? DEFAULT_FRONTEND_PORT;
  // Related ports keep a fixed distance from the agent server's: with 18000 this one is 19000, and
  // the search for the app views starts at 20000.
  const vscodePort = agentServerPort + 1000;

  logStep("ports", "Checking ports...");
  const fixedPorts: NamedPort[] = [["ingress", ingressPort]];
  // With --frontend-only neither backend is started here, so their ports may well be in use by
  // backends that already run.
  if (!frontendOnly) {
    fixedPorts.push(["agent-server", agentServerPort], ["automation", autoBackendPort]);
  }
  await assertPortsFree(fixedPorts);

  const stateDir = resolveStateDirectory(env);
  // The settled values stand after the spread so that they replace the raw ones: an unreadable
  // port in the environment is passed on as the default chosen above.
  const base = buildSafeDevConfig(APPLICATION_DIRECTORY, {
    ...env,
    VQ_TAVREL_SAFE_STATE_DIR: stateDir,
    VQ_TAVREL_SAFE_BACKEND_PORT: String(agentServerPort),
    VQ_TAVREL_SAFE_VSCODE_PORT: String(vscodePort),
  });

  if (isPublic) {
    logService("auth", "PUBLIC MODE — key will NOT be injected into the frontend", c.yellow);
    logService("auth", "Users must paste the LOCAL_BACKEND_API_KEY in the browser", c.dim);
  }
  const bindHost = chooseBindHost(args, env);
  const reservedPorts = fixedPorts.map(([, port]) => port);
  // This port is not in the list of checked ones, so it is added here to keep the frontend and the
  // app views off it.
  if (!frontendOnly) reservedPorts.push(vscodePort);
  // Without a frontend nothing will listen there, so the preferred number is kept without a search
  // or a warning.
  const frontendPort = backendOnly
    ? preferredFrontendPort
    : await chooseFrontendPort(preferredFrontendPort, bindHost, reservedPorts);
  // Needs the final frontend port, which is why the two searches run one after the other: at the
  // same time, both could settle on the same free port.
  const appViewsPort = await resolveFrontendPort(agentServerPort + 2000, {
    bindHost,
    reservedPorts: [...reservedPorts, frontendPort],
  });

  return {
    ingressPort,
    agentServerPort,
    autoBackendPort,
    frontendPort,
    vscodePort,
    vscodeBasePath: base.vscodeBasePath,
    appViewsPort,
    tavrelPath: APPLICATION_DIRECTORY,
    stateDir,
    tmuxTmpDir: base.tmuxTmpDir,
    frontendWorkingDir: frontendOnly ? env.WEBUI_WORKING_DIR || undefined : base.workingDir,
    sessionApiKey: base.sessionApiKey,
    secretKey: base.secretKey,
    isPublic,
    allowLanSessionKey,
    frontendOnly,
    backendOnly,
    launchFrontend: !backendOnly,
    launchAgentServer: !frontendOnly,
    launchAutomation: !frontendOnly,
    verbose,
    bindHost,
  };
}
