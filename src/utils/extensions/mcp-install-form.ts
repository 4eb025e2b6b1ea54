/*
 * Turns one way to connect into form fields, and the typed texts back into a server to store. The
 * fields carry a kind, which later decides whether a text becomes a header, an environment
 * variable, an argument or the credential. Error search and conversion both look texts up by field
 * key, so they need the fields that were made from the same option. The conversion doesn't check
 * anything itself and relies on a form without errors.
 */
import type { McpAuthCredential } from "@velquin/agent-server-client";
import type { IntegrationCatalogEntry, IntegrationField } from "@velquin/extensions/integrations";
import type { TFunction } from "i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { dropUndefined } from "#/utils/data/drop-undefined.ts";
import { type InstalledMcpServer, toMcpServerName } from "./mcp-config.ts";
import {
  getMcpOAuthAuthenticationConfig,
  type McpConnectionOption,
} from "./mcp-connection-options.ts";
import { findMcpAddressError } from "./mcp-server-form.ts";

/** Trimmed texts by the key of their field. */
export type InstallTexts = Readonly<Partial<Record<string, string>>>;

/** What a way to connect asks the user for, beside the address. */
export type InstallField = IntegrationField & {
  /**
   * Decides where the text ends up in the server; toServerToInstall gathers texts by it.
   */
  kind: "header" | "credential" | "variable" | "arguments";
  /** The secret that the value can also be saved as. */
  secret?: { name: string; description: string; isSavedByDefault: boolean };
};

/**
 * The address is no InstallField. Its text and its error go under this key, beside those of the
 * fields.
 */
export const URL_FIELD = "url";
const CREDENTIAL_FIELD = "api_key";

/**
 * Takes the kind first, so that the result can be handed to map. The key of the field doubles as
 * the name of the secret, and only password fields are saved as one by default.
 */
const toSecretField =
  (kind: "header" | "variable") =>
  (field: IntegrationField): InstallField => ({
    ...field,
    kind,
    secret: {
      name: field.key,
      description: field.label,
      isSavedByDefault: field.type === "password",
    },
  });

/**
 * Gives a list of one or none, so the caller can spread it without a check.
 */
function getCredentialField(
  { transport, auth }: McpConnectionOption,
  t: TFunction,
): InstallField[] {
  if (transport.kind === "stdio") return [];
  if (auth.strategy !== "api_key" && auth.strategy !== "bearer") return [];
  const { credentialSecretName: secretName, credentialHelp: helperText } = auth;
  // The sign-in has the last word, even when it says false: with false there and true on the
  // transport, the key is required. When both are silent it is required as well.
  const isOptional = auth.apiKeyOptional ?? transport.apiKeyOptional ?? false;
  return [
    {
      kind: "credential",
      key: CREDENTIAL_FIELD,
      type: "password",
      label: auth.credentialLabel ?? t(I18nKey.SETTINGS$MCP_API_KEY),
      // Ours says that the field may stay empty.
      placeholder:
        auth.credentialPlaceholder ??
        (isOptional ? t(I18nKey.SETTINGS$MCP_API_KEY_PLACEHOLDER) : undefined),
      required: !isOptional,
      ...(helperText && { helperText }),
      ...(secretName && {
        secret: {
          name: secretName,
          description: auth.credentialLabel ?? secretName,
          isSavedByDefault: auth.saveCredentialAsSecretByDefault ?? false,
        },
      }),
    },
  ];
}

/**
 * Headers come before the credential, and variables before arguments. Missing fields are reported
 * in this order too.
 */
export function getInstallFields(option: McpConnectionOption, t: TFunction): InstallField[] {
  const { transport } = option;
  if (transport.kind !== "stdio") {
    const headers = (transport.headerFields ?? []).map(toSecretField("header"));
    return [...headers, ...getCredentialField(option, t)];
  }
  const { envFields = [], argFields = [] } = transport;
  return [
    ...envFields.map(toSecretField("variable")),
    ...argFields.map((field) => ({ ...field, kind: "arguments" as const })),
  ];
}

/** Most services have only one address, which nobody types. */
const getAddress = (transport: { url: string }, texts: InstallTexts): string =>
  texts[URL_FIELD] ?? transport.url;

/** By the key of the field. */
export function findInstallErrors(
  { transport }: McpConnectionOption,
  fields: readonly InstallField[],
  texts: InstallTexts,
): Partial<Record<string, I18nKey>> {
  // A program has no address to check. For a server, an emptied address is an error, since only an
  // absent text falls back to the one of the transport.
  const addressError =
    transport.kind === "stdio" ? undefined : findMcpAddressError(getAddress(transport, texts));
  // An absent text and an empty one both count as missing. A text of spaces would pass, which is
  // why the texts have to be trimmed beforehand.
  const missing = fields.filter(({ key, required }) => required && !texts[key]);
  return {
    ...(addressError && { [URL_FIELD]: addressError }),
    ...Object.fromEntries(missing.map(({ key }) => [key, I18nKey.MCP$ERROR_FIELD_REQUIRED])),
  };
}

/** The server that a form without errors describes. */
export function toServerToInstall(
  entry: IntegrationCatalogEntry,
  option: McpConnectionOption,
  fields: readonly InstallField[],
  texts: InstallTexts,
): InstalledMcpServer {
  // Pairs of key and text for the fields of one kind, in the order of the form, without the empty
  // ones.
  const read = (kind: InstallField["kind"]) =>
    fields.flatMap((field) => {
      // False for a field of another kind, and empty or undefined for one left blank; all three
      // drop out in the next step.
      const text = field.kind === kind && texts[field.key];
      return text ? [[field.key, text] as const] : [];
    });
  const readRecord = (kind: InstallField["kind"]) => {
    const entries = read(kind);
    // Undefined rather than an empty record, so that the property is left out and toCredential can
    // tell that there are no headers.
    return entries.length > 0 ? Object.fromEntries(entries) : undefined;
  };
  const { transport } = option;
  if (transport.kind === "stdio") {
    const { command, args, serverName: name } = transport;
    // Any run of whitespace parts two arguments: "/a  /b" gives "/a" and "/b". They follow the
    // fixed ones of the transport. Untrimmed text would add an empty argument at its edge.
    const typed = read("arguments").flatMap(([, text]) => text.split(/\s+/));
    const env = readRecord("variable");
    return dropUndefined<InstalledMcpServer>({
      id: "",
      type: "stdio",
      name,
      command,
      args: [...args, ...typed],
      env,
    });
  }
  const headers = readRecord("header");
  // Headers are passed along because they become the credential when there is no key. In that case
  // the server below doesn't repeat them under headers.
  const auth = toCredential(option, texts[CREDENTIAL_FIELD], headers);
  return dropUndefined<InstalledMcpServer>({
    id: "",
    type: transport.kind,
    name: toMcpServerName(entry.id),
    url: getAddress(transport, texts),
    auth,
    headers: auth?.strategy === "header" ? undefined : headers,
  });
}

/**
 * The order of the cases counts: oauth2 goes first and ignores any key, then a typed key, then the
 * headers alone.
 */
function toCredential(
  option: McpConnectionOption,
  value: string | undefined,
  headers: Record<string, string> | undefined,
): McpAuthCredential | undefined {
  const { strategy, apiKeyHeaderName: header_name } = option.auth;
  if (strategy === "oauth2") {
    const authentication = getMcpOAuthAuthenticationConfig(option);
    return { strategy, ...(authentication && { authentication }) };
  }
  if (value && strategy === "api_key")
    return { strategy, value, ...(header_name && { header_name }) };
  // A key whose strategy isn't api_key is sent as a bearer token.
  if (value) return { strategy: "bearer", value };
  // Undefined when there are no headers either, which leaves the server without auth.
  return headers && { strategy: "header", headers };
}
