import { ServerClient, type ServerInfo, SettingsClient } from "@velquin/agent-server-client";
import {
  getAgentServerClientOptions,
  isAuthRequired,
  normalizeHost,
} from "#/api/agent-server-config.ts";
import { INVALID_BACKEND_API_KEY_ERROR } from "#/api/backend-registry/health-errors.ts";
import {
  getActiveBackend,
  getEffectiveLocalBackend,
} from "#/api/backend-registry/active-backend-store.ts";
import { type Backend, isNoBackend } from "#/api/backend-registry/backend.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import {
  AgentServerUnavailableError,
  AgentServerUnknownVersionError,
  AgentServerUnsupportedVersionError,
} from "./agent-server-errors.ts";
import {
  compareAgentServerVersions,
  getComparableAgentServerVersion,
  getDisplayAgentServerVersion,
  getRawAgentServerVersion,
  MINIMUM_COMPATIBLE_AGENT_SERVER_VERSION,
} from "./agent-server-version.ts";

const AGENT_SERVER_INFO_TIMEOUT_MS = 5000;

/** What the active agent server said last. */
let cached: { info: ServerInfo; host: string } | null = null;

export function clearCachedAgentServerInfo(): void {
  cached = null;
}

export function getCachedAgentServerInfo({ host }: { host?: string } = {}): ServerInfo | null {
  return cached && (!host || host === cached.host) ? cached.info : null;
}

/** The version of the active agent server; null as well when `host` is another server's. */
export function getCachedAgentServerVersion(host?: string): string | null {
  const backend = getEffectiveLocalBackend();
  if (!backend || (host && host !== backend.host)) return null;
  const info = getCachedAgentServerInfo({ host: normalizeHost(backend.host) });
  return info && getDisplayAgentServerVersion(info);
}

function assertAgentServerVersionIsSupported(info: ServerInfo): void {
  const version = getComparableAgentServerVersion(info) ?? "";
  const comparison = compareAgentServerVersions(version, MINIMUM_COMPATIBLE_AGENT_SERVER_VERSION);
  if (comparison !== null && comparison >= 0) return;
  clearCachedAgentServerInfo();
  throw comparison === null
    ? new AgentServerUnknownVersionError(getRawAgentServerVersion(info))
    : new AgentServerUnsupportedVersionError(version);
}

type Connection = Pick<Backend, "host" | "apiKey">;

function optionsFor({ host, apiKey }: Connection, timeout: number) {
  // An empty key must not let the active backend's own go to another server.
  return getAgentServerClientOptions({ host, sessionApiKey: apiKey, timeout });
}

/** Asks the active agent server whether the page can work with it; null when a cloud is active. */
export async function loadAgentServerInfo(): Promise<ServerInfo | null> {
  const backend = getEffectiveLocalBackend();
  if (!backend) {
    clearCachedAgentServerInfo();
    if (isNoBackend(getActiveBackend().backend)) {
      throw new AgentServerUnavailableError("No backend configured", { noBackendConfigured: true });
    }
    return null;
  }

  const options = optionsFor(backend, AGENT_SERVER_INFO_TIMEOUT_MS);
  let info: ServerInfo;
  try {
    info = await new ServerClient(options).getServerInfo();
  } catch (error) {
    clearCachedAgentServerInfo();
    if (isSdkHttpStatusError(error, 401)) throw error;
    throw new AgentServerUnavailableError(error instanceof Error ? error.message : null);
  }
  assertAgentServerVersionIsSupported(info);

  // The information is answered without a key, so only the settings tell whether the key still holds.
  if (isAuthRequired()) {
    try {
      await new SettingsClient(options).getSettings();
    } catch (error) {
      if (isSdkHttpStatusError(error, 401)) throw error;
      console.warn("[agent-server] getSettings() probe failed (non-401):", error);
    }
  }
  cached = { info, host: options.host };
  return info;
}

/** The version of any agent server; null when it tells none. */
export async function fetchAgentServerVersion(backend: Connection): Promise<string | null> {
  const options = optionsFor(backend, AGENT_SERVER_INFO_TIMEOUT_MS);
  return getDisplayAgentServerVersion(await new ServerClient(options).getServerInfo());
}

/** The version of an agent server that accepts its key and is new enough; fails for any other. */
export async function validateLocalBackend(
  backend: Connection,
  timeout: number,
): Promise<string | null> {
  const options = optionsFor(backend, timeout);
  try {
    await new SettingsClient(options).getSettings().catch((error: unknown) => {
      // The key is right, and the page tells what is wrong with the settings.
      if (!isSdkHttpStatusError(error, 422)) throw error;
    });
    const info = await new ServerClient(options).getServerInfo();
    assertAgentServerVersionIsSupported(info);
    return getDisplayAgentServerVersion(info);
  } catch (error) {
    throw isSdkHttpStatusError(error, 401) ? new Error(INVALID_BACKEND_API_KEY_ERROR) : error;
  }
}
