import type {
  McpAuthCredential,
  McpConfig,
  McpServerEntry,
  RemoteMcpServerEntry,
} from "@velquin/agent-server-client";
import * as z from "zod/mini";
import { dropUndefined } from "#/utils/data/drop-undefined.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { orUndefined } from "#/utils/data/tolerant-schemas.ts";

/** Shown for a secret that a backend keeps. Sent back, it leaves the secret as it is. */
export const REDACTED_MCP_SECRET_VALUE = "**********";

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

type SigningInServer = Extract<InstalledMcpServer, { url: string }> & {
  auth: Extract<McpAuthCredential, { strategy: "oauth2" }>;
};

/** Whether the user has to go to the service's own page first. */
export const wantsSignIn = (server: InstalledMcpServer): server is SigningInServer =>
  server.type !== "stdio" && server.auth?.strategy === "oauth2";

/** Told when a server is known by another name from now on, or by none. */
export type OnMcpServerRenamed = (name: string, newName: string | null) => void;

/** The texts of a record; nothing when it has none. */
export function stringRecord(value: unknown): Record<string, string> | undefined {
  if (!isRecord(value)) return undefined;
  const texts = Object.entries(value).filter(
    (entry): entry is [string, string] => typeof entry[1] === "string",
  );
  return texts.length > 0 ? Object.fromEntries(texts) : undefined;
}

const text = orUndefined(z.string());
const number = orUndefined(z.number());
const texts = z.transform(stringRecord);

const commonFields = {
  description: text,
  icon: text,
  timeout: number,
  enabled: orUndefined(z.literal(false)),
};

const stdioServerSchema = z.object({
  transport: z.catch(z.literal("stdio"), "stdio"),
  command: z.string(),
  args: orUndefined(z.array(z.string())),
  env: texts,
  cwd: text,
  ...commonFields,
});

/** The other fields depend on the strategy, and pass as they are. */
const credentialSchema = z.looseObject({
  strategy: z.enum(["none", "api_key", "bearer", "basic", "header", "oauth2"]),
});

const remoteServerSchema = z.object({
  transport: z.pipe(
    z.nullish(z.enum(["sse", "streamable-http", "http", "shttp"])),
    z.transform((name) => (name === "sse" || name === "streamable-http" ? name : "http")),
  ),
  url: z.string(),
  headers: texts,
  auth: orUndefined(credentialSchema as z.ZodMiniType<McpAuthCredential>),
  sse_read_timeout: number,
  keep_alive: orUndefined(z.boolean()),
  ...commonFields,
});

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
    const server =
      stdioServerSchema.safeParse(value).data ?? remoteServerSchema.safeParse(value).data;
    return server ? [[key, dropUndefined<McpServerEntry>(server)] as const] : [];
  });
  return Object.fromEntries(servers);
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

/** A settings key that says what the text says. */
export function toMcpServerName(text: string): string {
  return text.replace(/[^A-Za-z0-9-]+/g, "_").replace(/^_|_$/g, "") || "mcp";
}

/** A settings key that is still free. */
export function allocateMcpSettingsKey(
  taken: Record<string, unknown>,
  preferredName: string,
  fallback: string,
): string {
  const base = toMcpServerName(preferredName || fallback);
  let key = base;
  for (let count = 1; Object.hasOwn(taken, key); count++) key = `${base}_${count}`;
  return key;
}
