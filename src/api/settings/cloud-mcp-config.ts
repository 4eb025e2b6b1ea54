import type { McpServerEntry } from "@velquin/agent-server-client";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { withRetry } from "#/api/with-retry.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { ofType } from "#/utils/data/of-type.ts";
import { getSdkMcpServerMap, stringRecord } from "#/utils/extensions/mcp-config.ts";
import {
  applyMcpServerPatch,
  type McpConfigPatch,
} from "#/utils/extensions/apply-mcp-server-patch.ts";
import { type CloudSettings, fetchCloudSettings } from "./cloud-settings.ts";

type Fields = Record<string, unknown>;

/** By UTF-8, as browsers encode a typed user name and password. */
function basicAuthHeader(username: string, password: string): string {
  const bytes = new TextEncoder().encode(`${username}:${password}`);
  return `Basic ${btoa(String.fromCharCode(...bytes))}`;
}

/** The headers that carry a credential; null when something for them is missing. */
export function headersFromMcpAuth(auth: Fields): Record<string, string> | null {
  const bearer = (token: unknown) =>
    typeof token === "string" ? { Authorization: `Bearer ${token}` } : null;
  const value = ofType("string", auth.value) || null;
  switch (auth.strategy) {
    case "none":
      return {};
    case "api_key": {
      const name = ofType("string", auth.header_name) || "Authorization";
      return value && name !== "Authorization" ? { [name]: value } : bearer(value);
    }
    case "bearer":
      return bearer(value);
    case "basic": {
      const { username, password } = auth;
      if (typeof username !== "string" || typeof password !== "string") return null;
      return { Authorization: basicAuthHeader(username, password) };
    }
    case "header":
      return stringRecord(auth.headers) ?? {};
    case "oauth2": {
      const { tokens } = Object(auth.state) as Fields;
      return bearer((Object(tokens) as Fields).access_token);
    }
    default:
      return null;
  }
}

/**
 * The servers as the cloud keeps them. Not parsed, so that those nobody has touched go back as they
 * came. Fails rather than take what can't be read for an empty list, which would replace them all.
 */
function readCloudMcpCatalog({ agent_settings, mcp_config }: CloudSettings): Fields {
  const servers = getSdkMcpServerMap(agent_settings.mcp_config ?? mcp_config ?? {});
  if (!servers) throw new Error("The cloud's list of MCP servers could not be read.");
  return servers;
}

const fetchCatalog = async (active: ActiveBackend) =>
  readCloudMcpCatalog(await fetchCloudSettings(active));

/** A cloud keeps credentials as headers, except those of OAuth. */
function toCloudServer(server: Fields, stored: unknown): Fields {
  const { auth, headers, ...others } = server;
  if (auth === null) return { ...others, headers: null };
  if (!isRecord(auth)) return server;
  const isOAuth = auth.strategy === "oauth2";
  const credential = isOAuth ? {} : headersFromMcpAuth(auth);
  if (!credential) return server;
  const storedNames = Object.keys(stringRecord(Object(stored).headers) ?? {});
  const merged = {
    // Else the headers of the previous credential would stay.
    ...Object.fromEntries(storedNames.map((name) => [name, null])),
    ...stringRecord(headers),
    ...credential,
  };
  return {
    ...others,
    ...(isOAuth && { auth }),
    ...(Object.keys(merged).length > 0 && { headers: merged }),
  };
}

function toCloudServers(servers: Fields, stored: Fields): Fields {
  const converted = Object.entries(servers).map(([key, server]) => [
    key,
    isRecord(server) ? toCloudServer(server, stored[key]) : server,
  ]);
  return Object.fromEntries(converted);
}

/** Servers, or changes to them, in the form in which the cloud keeps them. */
export async function cloudCompatibleMcpConfig(
  config: unknown,
  active: ActiveBackend,
): Promise<unknown> {
  const servers = getSdkMcpServerMap(config);
  if (!servers) return config;
  const hasCredential = Object.values(servers).some((server) => isRecord(Object(server).auth));
  // Without them the change still holds; only headers of an earlier credential may stay.
  const stored = hasCredential ? await fetchCatalog(active).catch(() => ({})) : {};
  const converted = toCloudServers(servers, stored);
  return servers === config ? converted : { ...Object(config), mcpServers: converted };
}

/**
 * What one save sends. A cloud merges a map with a null in it into its list, but takes any other for
 * the whole new list.
 */
export async function buildCloudMcpConfigPayload(
  patch: McpConfigPatch,
  active: ActiveBackend,
): Promise<unknown> {
  if (Object.values(patch).includes(null)) return cloudCompatibleMcpConfig(patch, active);
  const stored = await withRetry(() => fetchCatalog(active));
  const changed = Object.entries(toCloudServers(patch, stored)).map(([key, server]) => [
    key,
    isRecord(stored[key]) && isRecord(server)
      ? mergeServer(stored[key], server, patch[key])
      : server,
  ]);
  return { ...stored, ...Object.fromEntries(changed) };
}

/** The same for one more server: merged into another one, it would become something of both. */
export async function addToCloudMcpConfig(
  key: string,
  server: McpServerEntry,
  active: ActiveBackend,
): Promise<unknown> {
  const stored = await withRetry(() => fetchCatalog(active));
  if (Object.hasOwn(stored, key)) throw new Error(`MCP server "${key}" already exists.`);
  return { ...stored, ...toCloudServers({ [key]: server }, stored) };
}

function mergeServer(stored: Fields, converted: Fields, patch: unknown): Fields {
  const merged = applyMcpServerPatch(stored, converted);
  const cleared = ["headers", "env", "auth"].filter((field) => converted[field] === null);
  const becameHeaders = "auth" in Object(patch) && !("auth" in converted);
  if (becameHeaders) cleared.push("auth");
  return { ...merged, ...Object.fromEntries(cleared.map((field) => [field, null])) };
}
