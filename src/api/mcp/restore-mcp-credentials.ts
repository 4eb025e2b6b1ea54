import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { openSettings } from "#/api/settings/settings-service.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import {
  flattenMcpConfig,
  hasRedactedMcpSecretLeaf,
  type InstalledMcpServer,
  parseMcpConfig,
  REDACTED_MCP_SECRET_VALUE,
} from "#/utils/extensions/mcp-config.ts";

/** Each masked text becomes the stored one of the same place, where there is one. */
function fillMasked<Value>(edited: Value, stored: unknown): Value {
  if (edited === REDACTED_MCP_SECRET_VALUE) {
    return typeof stored === "string" ? (stored as Value) : edited;
  }
  if (!isRecord(edited)) return edited;
  const old = isRecord(stored) ? stored : {};
  const filled = Object.entries(edited).map(([key, value]) => [
    key,
    fillMasked(value, Object.hasOwn(old, key) ? old[key] : undefined),
  ]);
  return Object.fromEntries(filled) as Value;
}

/**
 * Puts what an agent server has stored in the place of the secrets that the page only knows masked. It
 * gives them out as ciphertext, and opens that itself.
 */
export async function restoreMcpCredentials(
  server: InstalledMcpServer,
  agentServer: ActiveBackend,
): Promise<InstalledMcpServer> {
  if (!server.id || !hasRedactedMcpSecretLeaf(server)) return server;
  try {
    const { agent_settings } = await openSettings(agentServer).fetchSettingsFromApi("encrypted");
    const stored = flattenMcpConfig(parseMcpConfig(agent_settings.mcp_config));
    return fillMasked(
      server,
      stored.find(({ id }) => id === server.id),
    );
  } catch (error) {
    // The test then tells that the credential is wrong, which the user can put right.
    console.warn("The stored credentials of an MCP server could not be read:", error);
    return server;
  }
}
