/*
 * Gathers the variables that the agent server gets on top of its starter's environment: telemetry,
 * log level, conversation runtime, and the directories, port and keys of the launcher's config.
 * The telemetry part can also be built by itself. Optional settings without a value are left out
 * of the record instead of being set blank.
 */
import { dirname } from "node:path";
import { buildBackendLogEnv } from "./backend-log-level.ts";
import { SHARED_DEFAULTS } from "./defaults.ts";
import type { SafeDevConfig } from "./safe-dev-config.ts";

const TELEMETRY_VARIABLES = [
  "VQ_TELEMETRY_EXPORTER",
  "VQ_TELEMETRY_POSTHOG_API_KEY",
  "VQ_TELEMETRY_POSTHOG_HOST",
  "VQ_TELEMETRY_HTTP_ENDPOINT",
  "VQ_TELEMETRY_HTTP_TOKEN",
  "VQ_TELEMETRY_CONSENT",
  "VQ_TELEMETRY_CONSENT_MODE",
  "VQ_TELEMETRY_SALT",
];

const CONVERSATION_RUNTIME_VARIABLES = [
  "VQ_CONVERSATION_RUNTIME",
  "VQ_CONVERSATION_RUNTIME_SELECTABLE",
  "VQ_CONVERSATION_IMAGE",
  "VQ_CONVERSATION_IMAGE_HAS_BROWSER",
  "VQ_CONVERSATION_CONTAINER_MEMORY",
  "VQ_CONVERSATION_CONTAINER_CPUS",
  "VQ_CONVERSATION_CONTAINER_PIDS_LIMIT",
  "VQ_CONVERSATION_CONTAINER_STARTUP_TIMEOUT",
];

/**
 * Unset variables are dropped before `isWanted` is asked, so it decides only about values that
 * exist. With `Boolean` an empty value is dropped as well; with `() => true` it is passed on
 * empty.
 */
function pick(
  env: NodeJS.ProcessEnv,
  names: string[],
  isWanted: (value: string) => boolean,
): Record<string, string> {
  const entries = names.flatMap((name) => {
    const value = env[name];
    return value !== undefined && isWanted(value) ? [[name, value] as const] : [];
  });
  return Object.fromEntries(entries);
}

/** A key that the user has set is passed on even under do-not-track, which then travels with it. */
export function buildAgentServerTelemetryEnv(
  env: NodeJS.ProcessEnv = process.env,
): Record<string, string> {
  const disabled = env.WEBUI_DO_NOT_TRACK === "1" || env.DO_NOT_TRACK === "1";
  const defaults = SHARED_DEFAULTS.telemetry;
  // The first non-empty key wins, and do-not-track withholds only the default one. With `??` in
  // place of `||`, an empty variable would hide the keys after it.
  const apiKey =
    env.VQ_TELEMETRY_POSTHOG_API_KEY ||
    env.WEBUI_POSTHOG_API_KEY ||
    (disabled ? "" : defaults.posthogApiKey);
  // An exporter that is named wins; otherwise having a key is enough to select "posthog".
  const exporter = env.VQ_TELEMETRY_EXPORTER || (apiKey && "posthog");
  const telemetry = pick(env, TELEMETRY_VARIABLES, Boolean);
  if (disabled) telemetry.DO_NOT_TRACK = "1";
  if (exporter) telemetry.VQ_TELEMETRY_EXPORTER = exporter;
  // For another exporter no fallback key or host is added; it gets just the variables that `pick`
  // has copied.
  if (exporter === "posthog" && apiKey) {
    telemetry.VQ_TELEMETRY_POSTHOG_API_KEY = apiKey;
    telemetry.VQ_TELEMETRY_POSTHOG_HOST =
      env.VQ_TELEMETRY_POSTHOG_HOST || env.WEBUI_POSTHOG_HOST || defaults.posthogHost;
  }
  return telemetry;
}

/** What the agent server gets besides the environment of its starter. */
export function buildAgentServerEnv(
  config: SafeDevConfig,
  {
    vscodeBasePath,
    env = process.env,
    verbose = false,
  }: {
    /** Only for a caller that routes this prefix to the editor on the page's origin. */
    vscodeBasePath?: string;
    env?: NodeJS.ProcessEnv;
    verbose?: boolean;
  } = {},
): Record<string, string> {
  const extensionsPath = env.EXTENSIONS_PATH || config.extensionsDir;
  // Where a condition fails, the spread adds no entry. Only the exact value "false" of
  // WEBUI_ENABLE_BROWSER_TOOLS brings in VQ_ENABLE_BROWSER, and a value already set there is kept.
  // VQ_PERSISTENCE_DIR is the parent of `stateDir`: /data/state gives /data.
  return {
    ...buildAgentServerTelemetryEnv(env),
    ...buildBackendLogEnv({ verbose }, env),
    ...pick(env, CONVERSATION_RUNTIME_VARIABLES, () => true),
    ...(env.WEBUI_ENABLE_BROWSER_TOOLS === "false" && {
      VQ_ENABLE_BROWSER: env.VQ_ENABLE_BROWSER || "false",
    }),
    PYTHONUTF8: "1",
    TMUX_TMPDIR: config.tmuxTmpDir,
    VQ_PERSISTENCE_DIR: dirname(config.stateDir),
    VQ_CONVERSATIONS_PATH: config.conversationsPath,
    VQ_BASH_EVENTS_DIR: config.bashEventsDir,
    VQ_VSCODE_PORT: String(config.vscodePort),
    ...(vscodeBasePath && { VQ_VSCODE_BASE_PATH: vscodeBasePath }),
    VQ_SECRET_KEY: config.secretKey,
    VQ_SESSION_API_KEYS_0: config.sessionApiKey,
    AGENT_SERVER_URL: config.backendBaseUrl,
    VQ_EXTRA_PYTHON_PATH: config.tavrelToolsDir,
    ...(extensionsPath && { EXTENSIONS_PATH: extensionsPath }),
  };
}
