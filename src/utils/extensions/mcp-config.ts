import type {
  McpAuthCredential,
  McpConfig,
  McpServerEntry,
  RemoteMcpServerEntry,
} from "@velquin/agent-server-client";
import { dropUndefined } from "#/utils/data/drop-undefined.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { ofType } from "#/utils/data/of-type.ts";

/** Shown for a secret that a backend keeps. Sent back, it leaves the secret as it is. */
export const REDACTED_MCP_SECRET_VALUE = "**********";

const MCP_AUTH_STRATEGIES: unknown[] = [
  "none",
  "api_key",
  "bearer",
  "basic",
  "header",
  "oauth2",
] satisfies McpAuthCredential["strategy"][];

/** A server as its screens and checks handle it. */
export type InstalledMcpServer = {
  /** The settings key; empty until the server is saved. */
  id: string;
  name: string;
  enabled?: false;
} & (
  | { type: "stdio"; command: string; args?: string[]; env?: Record<string, string> }
  | ({ type: "sse" | "shttp" } & Pick<RemoteMcpServerEntry, "url" | "headers" | "timeout" | "auth">)
);

function isMcpAuthCredential(value: unknown): value is McpAuthCredential {
  return isRecord(value) && MCP_AUTH_STRATEGIES.includes(value.strategy);
}

/** The texts of a record; nothing when it has none. */
export function stringRecord(value: unknown): Record<string, string> | undefined {
  if (!isRecord(value)) return undefined;
  const texts = Object.entries(value).filter(
    (entry): entry is [string, string] => typeof entry[1] === "string",
  );
  return texts.length > 0 ? Object.fromEntries(texts) : undefined;
}

/** The map of servers, which some backends wrap in a record of its own. */
export function getSdkMcpServerMap(stored: unknown): Record<string, unknown> | undefined {
  if (!isRecord(stored)) return undefined;
  const { mcpServers } = stored;
  const isWrapper = isRecord(mcpServers) && !("url" in mcpServers) && !("command" in mcpServers);
  return isWrapper ? mcpServers : stored;
}

/** Reads whatever a backend has stored, without the servers that make no sense. */
export function parseMcpConfig(stored: unknown): McpConfig {
  const servers = Object.entries(getSdkMcpServerMap(stored) ?? {}).flatMap(([key, value]) => {
    const server = isRecord(value) ? parseServer(value) : undefined;
    return server ? [[key, server] as const] : [];
  });
  return Object.fromEntries(servers);
}

function parseServer(stored: Record<string, unknown>): McpServerEntry | undefined {
  const { args, auth, enabled } = stored;
  const command = ofType("string", stored.command);
  const url = ofType("string", stored.url);
  const common: Pick<McpServerEntry, "description" | "icon" | "timeout" | "enabled"> = {
    description: ofType("string", stored.description),
    icon: ofType("string", stored.icon),
    timeout: ofType("number", stored.timeout),
    enabled: enabled === false ? enabled : undefined,
  };
  if (command !== undefined) {
    const areTexts = Array.isArray(args) && args.every((item) => typeof item === "string");
    return dropUndefined<McpServerEntry>({
      transport: "stdio",
      command,
      args: areTexts ? args : undefined,
      env: stringRecord(stored.env),
      cwd: ofType("string", stored.cwd),
      ...common,
    });
  }
  const transport = parseRemoteTransport(stored.transport);
  if (url === undefined || !transport) return undefined;
  return dropUndefined<McpServerEntry>({
    transport,
    url,
    headers: stringRecord(stored.headers),
    auth: isMcpAuthCredential(auth) ? auth : undefined,
    sse_read_timeout: ofType("number", stored.sse_read_timeout),
    keep_alive: ofType("boolean", stored.keep_alive),
    ...common,
  });
}

function parseRemoteTransport(stored: unknown): RemoteMcpServerEntry["transport"] | undefined {
  if (stored === "sse" || stored === "streamable-http") return stored;
  return stored == null || stored === "http" || stored === "shttp" ? "http" : undefined;
}

export function flattenMcpConfig(config: McpConfig): InstalledMcpServer[] {
  return Object.entries(config).map(([key, entry]) => {
    const server = { id: key, name: key, enabled: entry.enabled };
    if (entry.transport === "stdio") {
      const { command, args, env } = entry;
      return dropUndefined<InstalledMcpServer>({ ...server, type: "stdio", command, args, env });
    }
    const { transport, url, headers, timeout, auth } = entry;
    const type = transport === "sse" ? "sse" : "shttp";
    return dropUndefined<InstalledMcpServer>({ ...server, type, url, headers, timeout, auth });
  });
}

/** What is stored for a new server. */
export function toCanonicalMcpServer(server: InstalledMcpServer): McpServerEntry {
  const { enabled } = server;
  if (server.type === "stdio") {
    const { command, args, env } = server;
    return dropUndefined<McpServerEntry>({
      transport: "stdio",
      command,
      args: args?.length ? args : undefined,
      env: stringRecord(env),
      enabled,
    });
  }
  const { type, url, headers, auth, timeout } = server;
  return dropUndefined<McpServerEntry>({
    transport: type === "sse" ? "sse" : "http",
    url,
    headers: stringRecord(headers),
    auth,
    timeout: type === "shttp" ? timeout : undefined,
    enabled,
  });
}

/** Whether a secret that a backend keeps stands somewhere in the value. */
export function hasRedactedMcpSecretLeaf(value: unknown): boolean {
  if (typeof value === "object" && value !== null) {
    return Object.values(value).some(hasRedactedMcpSecretLeaf);
  }
  return value === REDACTED_MCP_SECRET_VALUE;
}

export function isValidMcpServerName(name: string): boolean {
  return /^[A-Za-z0-9_-]+$/.test(name);
}

function toMcpServerName(text: string): string {
  return text.replace(/[^A-Za-z0-9-]+/g, "_").replace(/^_|_$/g, "") || "mcp";
}

/** A settings key that is still free. */
export function allocateMcpSettingsKey(
  config: McpConfig,
  preferredName: string,
  fallback: string,
): string {
  const base = toMcpServerName(preferredName || fallback);
  let key = base;
  for (let count = 1; Object.hasOwn(config, key); count++) key = `${base}_${count}`;
  return key;
}
