/*
 * Translates between a stored MCP server and the texts of its form, and finds the first error in
 * such a draft. A stored server becomes a draft, the draft is checked, and only a draft without
 * errors should be turned back into a server. What the form can't show isn't in the draft, so the
 * edited server has to be passed along again on the way back, or its id, its extra headers and its
 * sign-in state are lost. Programs and remote servers take separate paths throughout, with the
 * type of the draft deciding.
 */
import type { McpAuthCredential, McpOAuthClient } from "@velquin/agent-server-client";
import { I18nKey } from "#/i18n/declaration.ts";
import { dropUndefined } from "#/utils/data/drop-undefined.ts";
import { isWebAddress } from "#/utils/data/is-web-address.ts";
import { type InstalledMcpServer, isValidMcpServerName } from "./mcp-config.ts";

/** "unshown" stands for a credential that the form has no fields for, and that stays as it is. */
export type McpAuthMode = "none" | "bearer" | "header" | "oauth2" | "unshown";
/**
 * "auto" exists only in the form: it stands for a server that names no method, and is stored as
 * none given.
 */
export type McpClientAuthMethod = "auto" | NonNullable<McpOAuthClient["client_auth_method"]>;

type McpServerField =
  | "name"
  | "url"
  | "api_key"
  | "headers"
  | "oauth_client_id"
  | "oauth_client_secret"
  | "oauth_scopes"
  | "timeout"
  | "command"
  | "args"
  | "env";

/** A server as its form shows it. */
export type McpServerDraft = {
  type: InstalledMcpServer["type"];
  authMode: McpAuthMode;
  clientAuthMethod: McpClientAuthMethod;
  /** Fields that the form doesn't show have none. */
  texts: Partial<Record<McpServerField, string | undefined>>;
};

/**
 * The form counts in seconds and the stored server in milliseconds, so this limit is stored as
 * 3600000.
 */
const MAX_TIMEOUT_SECONDS = 3600;

/**
 * Blank lines vanish and absent text gives an empty list, so callers needn't tell the two apart.
 */
const toLines = (text = ""): string[] =>
  text
    .split(/\r?\n/)
    .map((line) => line.trim())
    .filter(Boolean);

/**
 * The counterpart of readKeyValueLines; a missing record gives an empty text.
 */
const writeKeyValueLines = (record: Record<string, string> = {}): string =>
  Object.entries(record)
    .map(([key, value]) => `${key}=${value}`)
    .join("\n");

/** Null when a line has no key. */
function readKeyValueLines(text: string | undefined): Record<string, string> | null {
  // The key ends at the first "=", so "B=1=2" gives B the value "1=2", and "A=" an empty one. "=2"
  // has no key and doesn't match.
  const lines = toLines(text).map((line) => /^([^=]+)=(.*)$/s.exec(line));
  // Also true without any lines, so an empty text gives an empty record and not null. Callers rely
  // on this when they take null for an error.
  const isReadable = lines.every((line) => line !== null);
  // Of two lines with the same key, the later one wins.
  return isReadable
    ? Object.fromEntries(lines.map(([, key = "", value = ""]) => [key.trim(), value.trim()]))
    : null;
}

function getAuthMode(auth: McpAuthCredential | undefined): McpAuthMode {
  switch (auth?.strategy) {
    case "oauth2":
    case "header":
      return auth.strategy;
    case "bearer":
    // Shares the field of a bearer key. toCredential restores the difference from the stored
    // credential.
    case "api_key":
      return "bearer";
    case "basic":
      return "unshown";
    // Taken for a server without a credential.
    default:
      return "none";
  }
}

/** What the form of a stored server begins with. */
export function toMcpServerDraft(server: InstalledMcpServer): McpServerDraft {
  const { name, type } = server;
  if (server.type === "stdio") {
    const { command, args, env } = server;
    // One argument a line, as toLines reads them back, so an argument may contain spaces.
    const texts = { name, command, args: args?.join("\n"), env: writeKeyValueLines(env) };
    return { type, authMode: "none", clientAuthMethod: "auto", texts };
  }
  const { url, timeout, auth } = server;
  const client = auth?.strategy === "oauth2" ? auth.authentication : undefined;
  // May be a list or one string. The form shows a list joined by spaces, and what it stores
  // afterwards is a string.
  const scopes = client?.scopes;
  return {
    type,
    authMode: getAuthMode(auth),
    clientAuthMethod: client?.client_auth_method ?? "auto",
    texts: {
      name,
      url,
      api_key: auth?.strategy === "bearer" || auth?.strategy === "api_key" ? auth.value : undefined,
      headers: auth?.strategy === "header" ? writeKeyValueLines(auth.headers) : undefined,
      oauth_client_id: client?.client_id,
      oauth_client_secret: client?.client_secret,
      oauth_scopes: Array.isArray(scopes) ? scopes.join(" ") : scopes,
      timeout: timeout === undefined ? undefined : String(timeout / 1000),
    },
  };
}

/** Those to compare with. Without them, any name and address will do. */
type Servers = { existing?: InstalledMcpServer[]; edited?: InstalledMcpServer };

/** What is wrong with the draft, if anything is. */
export function findMcpServerError(draft: McpServerDraft, servers: Servers): I18nKey | undefined {
  return draft.type === "stdio"
    ? findLocalServerError(draft, servers)
    : findRemoteServerError(draft, servers);
}

/** Other programs may have chosen one that the form would refuse. */
const isAcceptableName = (name: string, edited: InstalledMcpServer | undefined): boolean =>
  name === edited?.name || isValidMcpServerName(name);

function findLocalServerError(
  { texts }: McpServerDraft,
  { existing = [], edited }: Servers,
): I18nKey | undefined {
  const name = texts.name?.trim();
  if (!name) return I18nKey.SETTINGS$MCP_ERROR_NAME_REQUIRED;
  // Has to come after the check for an empty name and before the one for duplicates, since only
  // the first error is reported.
  if (!isAcceptableName(name, edited)) return I18nKey.SETTINGS$MCP_ERROR_NAME_INVALID;
  // The edited server may itself be among the existing ones, so a match alone proves nothing; the
  // next line lets an unchanged name through.
  const isTaken = existing.some((server) => server.type === "stdio" && server.name === name);
  if (isTaken && name !== edited?.name) return I18nKey.SETTINGS$MCP_ERROR_NAME_DUPLICATE;

  const command = texts.command?.trim();
  if (!command) return I18nKey.SETTINGS$MCP_ERROR_COMMAND_REQUIRED;
  // The command is the program alone. Its arguments have a field of their own, so "npx -y" is
  // refused.
  if (command.includes(" ")) return I18nKey.SETTINGS$MCP_ERROR_COMMAND_NO_SPACES;
  return readKeyValueLines(texts.env) ? undefined : I18nKey.SETTINGS$MCP_ERROR_ENV_INVALID_FORMAT;
}

export function findMcpAddressError(url: string | undefined): I18nKey | undefined {
  // Expects trimmed text: a lone space would count as invalid, not as missing.
  if (!url) return I18nKey.SETTINGS$MCP_ERROR_URL_REQUIRED;
  if (!URL.canParse(url)) return I18nKey.SETTINGS$MCP_ERROR_URL_INVALID;
  return isWebAddress(url) ? undefined : I18nKey.SETTINGS$MCP_ERROR_URL_INVALID_PROTOCOL;
}

function findRemoteServerError(
  { type, authMode, texts }: McpServerDraft,
  { existing = [], edited }: Servers,
): I18nKey | undefined {
  const url = texts.url?.trim();
  const addressError = findMcpAddressError(url);
  if (addressError) return addressError;
  // Covers all remote types together: an sse server blocks the same address for an shttp one.
  const isTaken = existing.some((server) => server.type !== "stdio" && server.url === url);
  // The type is checked first because a program has no url to compare with.
  const isUnchanged = edited && edited.type !== "stdio" && edited.url === url;
  if (isTaken && !isUnchanged) return I18nKey.SETTINGS$MCP_ERROR_URL_DUPLICATE;

  const name = texts.name?.trim();
  // Unlike a program, a remote server may go without a name, and it may share one with another
  // server.
  if (name && !isAcceptableName(name, edited)) return I18nKey.SETTINGS$MCP_ERROR_NAME_INVALID;
  // Only shttp has its timeout checked, as only there it is stored. A timeout error hides one in
  // the credential.
  return (
    (type === "shttp" ? findTimeoutError(texts.timeout) : undefined) ??
    findCredentialError(authMode, texts)
  );
}

function findTimeoutError(text = ""): I18nKey | undefined {
  // Without this, an empty field would be read as 0 and refused, though the timeout is optional.
  if (!text.trim()) return undefined;
  const seconds = Number(text);
  // Catches text that is no number, which Number turns into NaN, as well as "Infinity".
  if (!Number.isFinite(seconds)) return I18nKey.SETTINGS$MCP_ERROR_TIMEOUT_INVALID_NUMBER;
  // Zero and less have a message of their own, so the next check only meets fractions such as 0.5.
  // Both 1 and 3600 are allowed.
  if (seconds <= 0) return I18nKey.SETTINGS$MCP_ERROR_TIMEOUT_POSITIVE;
  if (seconds < 1) return I18nKey.SETTINGS$MCP_ERROR_TIMEOUT_MIN;
  return seconds > MAX_TIMEOUT_SECONDS
    ? I18nKey.SETTINGS$MCP_ERROR_TIMEOUT_MAX_EXCEEDED
    : undefined;
}

function findCredentialError(
  authMode: McpAuthMode,
  texts: McpServerDraft["texts"],
): I18nKey | undefined {
  if (authMode === "header") {
    if (!texts.headers?.trim()) return I18nKey.SETTINGS$MCP_ERROR_HEADER_REQUIRED;
    // Null is the only failure here; the empty text has been dealt with above, as it would pass as
    // an empty record.
    if (!readKeyValueLines(texts.headers)) return I18nKey.SETTINGS$MCP_ERROR_HEADER_INVALID_FORMAT;
  }
  // Counts only in the oauth2 mode, so texts left over from it don't block another mode.
  const isClientUnnamed = texts.oauth_client_secret?.trim() && !texts.oauth_client_id?.trim();
  return authMode === "oauth2" && isClientUnnamed
    ? I18nKey.SETTINGS$MCP_ERROR_OAUTH_SECRET_REQUIRES_ID
    : undefined;
}

/** The server that a draft without errors describes. */
export function toInstalledMcpServer(
  draft: McpServerDraft,
  edited?: InstalledMcpServer,
): InstalledMcpServer {
  const { type, texts } = draft;
  // The id and the enabled flag aren't part of the draft and come from the edited server. A new
  // one gets an empty id.
  const common = {
    id: edited?.id ?? "",
    name: texts.name?.trim() ?? "",
    enabled: edited?.enabled,
  };
  if (type === "stdio") {
    const args = toLines(texts.args);
    // The fallback is for the type: a draft without errors has readable lines. An empty record is
    // then left out of the server altogether.
    const env = readKeyValueLines(texts.env) ?? {};
    return dropUndefined<InstalledMcpServer>({
      ...common,
      type,
      command: texts.command?.trim() ?? "",
      args: args.length > 0 ? args : undefined,
      env: Object.keys(env).length > 0 ? env : undefined,
    });
  }
  // A program that becomes a remote server has no headers or credential to carry over. Between
  // shttp and sse they are kept.
  const old = edited && edited.type !== "stdio" ? edited : undefined;
  // Another type drops the timeout, even if the field still holds a text. Rounding keeps the
  // stored value in whole milliseconds.
  const hasTimeout = type === "shttp" && texts.timeout?.trim();
  return dropUndefined<InstalledMcpServer>({
    ...common,
    type,
    url: texts.url?.trim() ?? "",
    headers: old?.headers,
    auth: toCredential(draft, old?.auth),
    timeout: hasTimeout ? Math.round(Number(texts.timeout) * 1000) : undefined,
  });
}

/**
 * Builds the credential from the visible texts, and uses the old one only for what the form can't
 * show.
 */
function toCredential(
  { authMode, clientAuthMethod, texts }: McpServerDraft,
  old: McpAuthCredential | undefined,
): McpAuthCredential | undefined {
  switch (authMode) {
    case "none":
      return undefined;
    case "unshown":
      return old;
    case "bearer": {
      const value = texts.api_key?.trim();
      // Clearing the key removes the whole credential, so the form of that server begins with
      // "none" next time.
      if (!value) return undefined;
      // The old credential is spread first to keep its header name, and the typed value then
      // replaces its key. Anything else becomes a plain bearer token.
      return old?.strategy === "api_key" ? { ...old, value } : { strategy: "bearer", value };
    }
    case "header":
      return { strategy: "header", headers: readKeyValueLines(texts.headers) ?? {} };
    case "oauth2":
      // Blank texts become undefined so that they are left out and not stored as empty strings.
      // The state survives only if the server already signed in by oauth2; changing the client or
      // scopes doesn't clear it.
      return dropUndefined<McpAuthCredential>({
        strategy: "oauth2",
        authentication: dropUndefined<McpOAuthClient>({
          type: "oauth",
          client_auth_method: clientAuthMethod === "auto" ? undefined : clientAuthMethod,
          scopes: texts.oauth_scopes?.trim() || undefined,
          client_id: texts.oauth_client_id?.trim() || undefined,
          client_secret: texts.oauth_client_secret?.trim() || undefined,
        }),
        state: old?.strategy === "oauth2" ? old.state : undefined,
      });
  }
}
