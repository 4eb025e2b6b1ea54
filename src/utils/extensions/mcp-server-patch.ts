import type {
  McpAuthCredential,
  McpConfig,
  McpServerEntry,
  McpServerPatch,
} from "@velquin/agent-server-client";
import { compact } from "#/utils/data/compact.ts";
import { dropUndefined } from "#/utils/data/drop-undefined.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { applyMcpServerPatch, type McpConfigPatch } from "./apply-mcp-server-patch.ts";
import {
  hasRedactedMcpSecretLeaf,
  type InstalledMcpServer,
  toMcpServerName,
} from "./mcp-config.ts";

type Fields = Record<string, unknown>;

const FIELDS_OF_BOTH_KINDS = ["transport", "description", "icon", "timeout", "enabled"];

/** What an edit changes. Secrets that the user has left masked stay as they are stored. */
export function buildMcpServerPatch(
  stored: McpServerEntry,
  edited: InstalledMcpServer,
): McpServerPatch {
  const enabled = edited.enabled ?? (stored.enabled === false ? true : undefined);
  if (edited.type === "stdio") {
    const old = stored.transport === "stdio" ? stored : undefined;
    const { command, args, env } = edited;
    return dropUndefined({
      ...(old ? {} : removeOtherKind(stored)),
      transport: "stdio",
      command,
      args: args?.length ? args : removal(old?.args),
      env: env ? diffFields(old?.env, env) : removal(old?.env),
      enabled,
    });
  }
  const old = stored.transport === "stdio" ? undefined : stored;
  const { type, url, timeout, auth } = edited;
  return dropUndefined({
    ...(old ? {} : removeOtherKind(stored)),
    transport: type === "sse" ? "sse" : "http",
    url,
    timeout: type === "shttp" ? (timeout ?? removal(old?.timeout)) : undefined,
    auth: auth ? diffCredential(old?.auth, auth) : removal(old?.auth),
    enabled,
  });
}

const holdsMaskedSecret = ({ env, auth, headers }: Fields): boolean =>
  hasRedactedMcpSecretLeaf([env, auth, headers]);

/**
 * Where an edited server is to be saved. A key that isn't a valid name becomes one on the way, unless
 * that is impossible: nobody has asked for it.
 */
export function chooseMcpServerKey(config: McpConfig, key: string, editedName: string): string {
  const stored = getOwn(config, key);
  const newKey = toMcpServerName(editedName || key);
  const isAsked = editedName !== "" && editedName !== key;
  const isRefused = Object.hasOwn(config, newKey) || (stored && holdsMaskedSecret(stored));
  return isRefused && !isAsked ? key : newKey;
}

/** The entry moves to its new key whole, and a masked secret could not move with it. */
export function buildMcpServerRenamePatch(
  oldKey: string,
  newKey: string,
  stored: McpServerEntry,
  edited: InstalledMcpServer,
): McpConfigPatch {
  const renamed = applyMcpServerPatch(stored, buildMcpServerPatch(stored, edited));
  if (holdsMaskedSecret(renamed)) {
    throw new Error("Replace or clear the stored credential before renaming this MCP server.");
  }
  return { [oldKey]: null, [newKey]: renamed };
}

/** Only what is stored has to be removed. */
const removal = (stored: unknown) => (stored === undefined ? undefined : null);

/** A server that keeps its old command would go on being started. */
function removeOtherKind(stored: McpServerEntry): Fields {
  const foreign = Object.keys(stored).filter((field) => !FIELDS_OF_BOTH_KINDS.includes(field));
  return Object.fromEntries(foreign.map((field) => [field, null]));
}

function diffCredential(stored: McpAuthCredential | undefined, edited: McpAuthCredential) {
  if (stored?.strategy === edited.strategy) {
    const changes = diffSameStrategy(stored, edited);
    return changes && { ...changes, strategy: edited.strategy };
  }
  // The mask of another credential's secret says nothing.
  if (hasRedactedMcpSecretLeaf(edited)) return undefined;
  return { ...removeMissing(stored, edited), ...edited };
}

function diffSameStrategy(stored: McpAuthCredential, edited: McpAuthCredential) {
  if (stored.strategy === "header" && edited.strategy === "header") {
    const headers = diffFields(stored.headers, edited.headers);
    if (headers && Object.values(headers).includes(null)) {
      throw new Error(
        "Removing an individual header from header authentication is not supported yet. Replace the credential or clear authentication, then re-enter the headers you want to keep.",
      );
    }
    return headers && { headers };
  }
  if (stored.strategy === "oauth2" && edited.strategy === "oauth2") {
    const client =
      edited.authentication && diffFields(stored.authentication, edited.authentication);
    return compact({
      authentication: client && { type: "oauth", ...client },
      state: diffValue(stored.state, edited.state),
    });
  }
  return diffFields(stored, edited);
}

/** What has changed in a record that was edited as a whole. */
function diffFields(stored: Fields | undefined, edited: Fields): Fields | undefined {
  return compact({ ...removeMissing(stored, edited), ...diffRecord(stored, edited) });
}

function removeMissing(stored: Fields = {}, edited: Fields): Fields {
  const missing = Object.keys(stored).filter((key) => edited[key] === undefined);
  return Object.fromEntries(missing.map((key) => [key, null]));
}

/** What has changed among the fields that are there. */
function diffRecord(stored: unknown, edited: Fields): Fields | undefined {
  const old = isRecord(stored) ? stored : {};
  const changes = Object.entries(edited).map(([key, value]) => [key, diffValue(old[key], value)]);
  return compact(Object.fromEntries(changes) as Fields);
}

function diffValue(stored: unknown, edited: unknown): unknown {
  if (isRecord(edited)) return diffRecord(stored, edited);
  const isSame = JSON.stringify(stored) === JSON.stringify(edited);
  return isSame || hasRedactedMcpSecretLeaf(edited) ? undefined : edited;
}
