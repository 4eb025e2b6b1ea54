import { decodeText } from "#/utils/data/decode-text.ts";
import { hideAddressSecrets, isSecretParameter } from "./hide-address-secrets.ts";
import { type InstalledMcpServer, REDACTED_MCP_SECRET_VALUE } from "./mcp-config.ts";

/** Shorter ones would hide ordinary words. */
const MIN_SECRET_LENGTH = 4;

/** Tokens of well-known services: a server may quote one that the page has never seen in plain form. */
const TOKEN_PATTERNS = [
  /\bgh[pousr]_[A-Za-z0-9]{16,}\b/g,
  /\bgithub_pat_\w{20,}\b/g,
  /\bxox[a-z](?:-[A-Za-z0-9]+)+/g,
  /\blin_api_[A-Za-z0-9]{10,}\b/g,
  /\beyJ[\w-]{10,}\.[\w-]{5,}\.[\w-]{5,}\b/g,
];

/** What the credentials of all kinds keep secret, as far as one has it: nobody has checked them. */
type Credential = {
  strategy: string;
  value?: unknown;
  username?: unknown;
  password?: unknown;
  headers?: unknown;
  authentication?: { client_secret?: unknown };
  state?: { tokens?: unknown };
};

const collectTexts = (value: unknown): string[] =>
  typeof value === "string" ? [value] : Object.values(Object(value)).flatMap(collectTexts);

function collectCredentialSecrets(credential: Credential): string[] {
  const { value, username, password, headers, authentication, state } = credential;
  return collectTexts([
    value,
    username,
    password,
    headers,
    authentication?.client_secret,
    state?.tokens,
  ]);
}

function collectAddressSecrets(address: string): string[] {
  if (!URL.canParse(address)) return [];
  const { username, password, searchParams } = new URL(address);
  const parameters = [...searchParams].filter(([name]) => isSecretParameter(name));
  return [
    ...[username, password].flatMap((text) => [text, decodeText(text)]),
    ...parameters.map(([, value]) => value),
  ];
}

function collectSecrets(server: InstalledMcpServer): string[] {
  if (server.type === "stdio") {
    const { env = {}, args = [] } = server;
    return [...Object.values(env), ...args.flatMap(collectAddressSecrets)];
  }
  const { headers = {}, auth, url } = server;
  return [
    ...Object.values(headers),
    ...(auth ? collectCredentialSecrets(auth) : []),
    ...collectAddressSecrets(url),
  ];
}

/** A text that a server has had a hand in, without the secrets that it was given. */
export function redactMcpSecrets(text: string, ...servers: InstalledMcpServer[]): string {
  const secrets = servers
    .flatMap(collectSecrets)
    .filter((value) => value.length >= MIN_SECRET_LENGTH && value !== REDACTED_MCP_SECRET_VALUE)
    // One that contains another is replaced whole.
    .toSorted((one, other) => other.length - one.length);
  const cleaned = secrets
    .reduce((rest, secret) => rest.replaceAll(secret, REDACTED_MCP_SECRET_VALUE), text)
    .replace(/\bBearer\s+[\w.~+/=-]{8,}/gi, `Bearer ${REDACTED_MCP_SECRET_VALUE}`);
  return hideAddressSecrets(
    TOKEN_PATTERNS.reduce(
      (rest, pattern) => rest.replace(pattern, REDACTED_MCP_SECRET_VALUE),
      cleaned,
    ),
  );
}
