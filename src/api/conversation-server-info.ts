import { ServerClient, type ServerInfo } from "@velquin/agent-server-client";
import { getCachedAgentServerInfo } from "./agent-server-compatibility/agent-server-info.ts";
import { type ClientOverrides, getAgentServerClientOptions } from "./agent-server-config.ts";
import { getEffectiveLocalBackend } from "./backend-registry/active-backend-store.ts";

/** A start can do without, so it doesn't wait longer. */
const SERVER_INFO_TIMEOUT_MS = 3000;

/** Null when the server doesn't answer. */
export async function getConversationServerInfo(
  overrides: ClientOverrides = {},
): Promise<ServerInfo | null> {
  const options = getAgentServerClientOptions(overrides);
  const cached = getCachedAgentServerInfo({ host: options.host });
  return cached ?? new ServerClient(options).getServerInfo().catch(() => null);
}

/** Null as well without an active agent server. */
export async function fetchBackendServerInfo(): Promise<ServerInfo | null> {
  if (!getEffectiveLocalBackend()) return null;
  return getConversationServerInfo({ timeout: SERVER_INFO_TIMEOUT_MS });
}

export async function fetchBackendExecutionRuntime(): Promise<string | undefined> {
  return (await fetchBackendServerInfo())?.execution_runtime;
}

/** Each conversation runs in a container of its own, where folders of the host can't be reached. */
export function usesIsolatedWorkspace(info: ServerInfo | null): boolean {
  return (
    info?.conversation_runtime === "docker" &&
    !info.available_conversation_runtimes?.includes("local")
  );
}

export function supportsDockerConversations(info: ServerInfo | null): boolean {
  return info?.available_conversation_runtimes?.includes("docker") ?? false;
}
