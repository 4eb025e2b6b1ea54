/*
 * Turns an environment and a working directory into the record of ports, paths, addresses and keys
 * that a development stack runs on. The two ports are read first and handed to one builder, which
 * takes the paths from the state directory and lets single variables override some entries. The
 * asynchronous way probes both ports in between. Building a record can write a session key to
 * disk, so it is more than a calculation. A page gets that key only through the policy for the
 * bind host.
 */
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import { applySessionKeyPolicy, DEFAULT_BIND_HOST } from "./bind-host.ts";
import { SHARED_DEFAULTS } from "./stack/defaults.ts";
import { getOrCreatePersistedApiKeyFile, resolveSecretKey } from "./stack/persisted-keys.ts";
import { assertPortsFree, parsePort } from "./stack/ports.ts";
import type { SafeDevConfig } from "./stack/safe-dev-config.ts";
import { APPLICATION_DIRECTORY, resolveStateDirectory } from "./stack/state-directory.ts";

// Every way of starting the stack finds its whole base in this module.
export { buildRuntimeServicesInfo } from "./runtime-services-info.ts";
export * from "./stack/agent-server-command.ts";
export * from "./stack/agent-server-environment.ts";
export * from "./stack/backend-log-level.ts";
export * from "./stack/conversation-leases.ts";
export * from "./stack/development-tools.ts";
export * from "./stack/persisted-keys.ts";
export * from "./stack/ports.ts";
export { SHARED_DEFAULTS };

/**
 * Looks for the package's manifest, because the folder that holds package.json is the package's
 * root. A failed lookup gives null instead of an error, so callers must cope without the
 * extensions.
 */
export function resolveExtensionsDir(): string | null {
  try {
    const manifest = createRequire(import.meta.url).resolve("@velquin/extensions/package.json");
    return dirname(manifest);
  } catch {
    return null;
  }
}

/** The record for ports that are already chosen. Creates no directory. */
export function buildConfigFromPorts(
  { backendPort, vscodePort }: { backendPort: number; vscodePort: number },
  cwd = process.cwd(),
  env: NodeJS.ProcessEnv = process.env,
): SafeDevConfig {
  const stateDir = resolveStateDirectory(env, cwd);
  const workspacesPath = join(stateDir, "workspaces");
  const backendHost = `127.0.0.1:${backendPort}`;
  // The overrides use ||, so a variable that is set to an empty string counts as unset. The key
  // file is consulted only when LOCAL_BACKEND_API_KEY gives nothing.
  return {
    cwd,
    backendPort,
    vscodePort,
    vscodeBasePath: SHARED_DEFAULTS.paths.vscodeBasePath,
    stateDir,
    tmuxTmpDir: env.TMUX_TMPDIR || join(stateDir, "tmux"),
    conversationsPath: join(stateDir, "dev_conversations"),
    workspacesPath,
    bashEventsDir: join(stateDir, "bash_events"),
    backendBaseUrl: `http://${backendHost}`,
    backendHost,
    workingDir: env.WEBUI_WORKING_DIR || workspacesPath,
    secretKey: resolveSecretKey(env),
    sessionApiKey:
      env.LOCAL_BACKEND_API_KEY ||
      getOrCreatePersistedApiKeyFile(env.VQ_SESSION_API_KEY_PATH || undefined),
    tavrelToolsDir: join(APPLICATION_DIRECTORY, "tools"),
    extensionsDir: resolveExtensionsDir(),
  };
}

function readPorts(env: NodeJS.ProcessEnv) {
  const backendPort = parsePort(env.VQ_TAVREL_SAFE_BACKEND_PORT, SHARED_DEFAULTS.ports.agentServer);
  // The second port follows the first: with only the backend port set, to 9000, vscodePort becomes
  // 9001.
  return { backendPort, vscodePort: parsePort(env.VQ_TAVREL_SAFE_VSCODE_PORT, backendPort + 1) };
}

export function buildSafeDevConfig(
  cwd = process.cwd(),
  env: NodeJS.ProcessEnv = process.env,
): SafeDevConfig {
  return buildConfigFromPorts(readPorts(env), cwd, env);
}

/** The same, refused when one of the two ports is taken. */
export async function buildSafeDevConfigAsync(
  cwd = process.cwd(),
  env: NodeJS.ProcessEnv = process.env,
): Promise<SafeDevConfig> {
  const ports = readPorts(env);
  // Comes before the record is built, so that a refused start has not yet created a key file.
  await assertPortsFree([
    ["agent-server", ports.backendPort],
    ["vscode", ports.vscodePort],
  ]);
  return buildConfigFromPorts(ports, cwd, env);
}

/** The session key that a development frontend may write into its page; empty when it may not. */
export function getDevServerSessionApiKey(
  config: SafeDevConfig,
  env: NodeJS.ProcessEnv = process.env,
): string {
  const policy = applySessionKeyPolicy({
    host: env.WEBUI_BIND_HOST || DEFAULT_BIND_HOST,
    sessionApiKey: config.sessionApiKey,
    env,
  });
  return policy.sessionApiKey ?? "";
}
