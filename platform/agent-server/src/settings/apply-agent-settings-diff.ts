import { isRecord } from "../../../server-kit/src/json/is-record.ts";
import { mergePatch } from "../../../server-kit/src/json/merge-patch.ts";
import { sealSecrets } from "../../../server-kit/src/secrets/sealed-secrets.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import { secretFields } from "./secret-fields.ts";

type Settings = Record<string, unknown>;

/**
 * Records merge, all else replaces. A null is a value like any other, except inside `mcp_config`,
 * where it removes what it stands for.
 */
export function applyAgentSettingsDiff<Stored extends Settings>(
  stored: Stored,
  diff: Settings,
  secrets: SecretBox,
): Stored {
  const fields = secretFields.agentSettings;
  const changes = sealSecrets(withBareServers(diff), { fields, stored, secrets });
  const merged = merge(stored, changes);
  if (isRecord(merged.mcp_config)) {
    const servers = Object.entries(merged.mcp_config);
    merged.mcp_config = Object.fromEntries(
      servers.map(([key, server]) => [key, isRecord(server) ? withoutOtherKind(server) : server]),
    );
  }
  // The file's schema has the last word on the result.
  return merged as Stored;
}

function merge(stored: Settings, changes: Settings): Settings {
  const merged = new Map(Object.entries(stored));
  for (const [key, change] of Object.entries(changes)) {
    const old = merged.get(key);
    if (key === "mcp_config") merged.set(key, mergePatch(old, change));
    else if (isRecord(change)) merged.set(key, merge(isRecord(old) ? old : {}, change));
    else merged.set(key, change);
  }
  return Object.fromEntries(merged);
}

/** Some clients wrap the map of servers in a record of its own. */
function withBareServers(diff: Settings): Settings {
  const inner = isRecord(diff.mcp_config) ? diff.mcp_config.mcpServers : undefined;
  const isWrapped = isRecord(inner) && !("url" in inner) && !("command" in inner);
  return isWrapped ? { ...diff, mcp_config: inner } : diff;
}

const remoteFields = ["url", "headers", "auth", "sse_read_timeout", "keep_alive"];
const stdioFields = ["command", "args", "env", "cwd"];

/** A server that has changed its kind would else keep its old command and go on being started. */
function withoutOtherKind(server: Settings): Settings {
  if (typeof server.transport !== "string") return server;
  const foreign = server.transport === "stdio" ? remoteFields : stdioFields;
  return Object.fromEntries(Object.entries(server).filter(([field]) => !foreign.includes(field)));
}
