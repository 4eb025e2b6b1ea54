import type { IncomingMessage } from "node:http";

/** Listening on loopback keeps the stack private to this machine. */
export const DEFAULT_BIND_HOST = "127.0.0.1";

const SAFE_METHODS = new Set(["GET", "HEAD", "OPTIONS"]);

const LOOPBACK_IPV4 = /^127(?:\.(?:25[0-5]|2[0-4]\d|[01]?\d?\d)){3}$/;

// "_" never appears in DNS, but container service names and hosts-file aliases use it.
const LOCALHOST_SUBDOMAIN = /^(?:[a-z\d_](?:[a-z\d_-]*[a-z\d_])?\.)+localhost$/i;

type RequestHead = Pick<IncomingMessage, "headers" | "method">;

interface HeaderHost {
  /** Hostname and port as in an address: IPv6 in brackets, no default port. */
  host: string;
  /** Without brackets. */
  hostname: string;
}

export interface SessionKeyPolicy {
  sessionApiKey: string | null;
  authRequired: boolean;
  /** A key was configured, but must not be written into a page that others can open. */
  strippedSessionKey: boolean;
}

export function isLoopbackBind(host: unknown): boolean {
  if (typeof host !== "string") return false;
  const name = host.trim().replace(/^\[/, "").replace(/\]$/, "").toLowerCase();
  return name === "::1" || name === "localhost" || LOOPBACK_IPV4.test(name);
}

export function isLoopbackHostname(hostname: string): boolean {
  return isLoopbackBind(hostname) || LOCALHOST_SUBDOMAIN.test(hostname);
}

/** Names of tunnels and reverse proxies that forward to a loopback listener. */
export function resolveAllowedHosts(env: NodeJS.ProcessEnv = process.env): Set<string> {
  const names = (env.VQ_ALLOWED_HOSTS ?? "").split(",").map((name) => name.trim().toLowerCase());
  return new Set(names.filter(Boolean));
}

export function parseHttpHostHeader(value: unknown): (HeaderHost & { port: string }) | null {
  if (typeof value !== "string") return null;
  const text = value.trim();
  // Nothing but a host and a port can be written in these characters: no "@", "/", "?", "#" or ",".
  if (!/^[\w.:[\]-]+$/.test(text)) return null;
  const url = parseUrl(`http://${text}`);
  return url && { ...headerHost(url), port: url.port };
}

export function parseHttpOriginHeader(value: unknown): HeaderHost | null {
  if (typeof value !== "string") return null;
  const url = parseUrl(value.trim());
  if (!url || !["http:", "https:"].includes(url.protocol) || url.username || url.password)
    return null;
  return headerHost(url);
}

function parseUrl(text: string): URL | null {
  try {
    return new URL(text);
  } catch {
    return null;
  }
}

function headerHost(url: URL): HeaderHost {
  return { host: url.host, hostname: url.hostname.replace(/^\[|\]$/g, "") };
}

export function isCrossOriginHttpRequest({ headers }: RequestHead): boolean {
  if (headers.origin === undefined) return false;
  const origin = parseHttpOriginHeader(headers.origin);
  const host = parseHttpHostHeader(headers.host);
  return !origin || !host || origin.host !== host.host;
}

export function isTrustedHost(named: HeaderHost | null, env: NodeJS.ProcessEnv): boolean {
  if (!named) return false;
  return isLoopbackHostname(named.hostname) || resolveAllowedHosts(env).has(named.hostname);
}

/**
 * Tells whether a loopback listener must refuse a request. Any site that the user visits can make
 * the browser talk to a loopback port: through a name of its own that resolves to 127.0.0.1, which
 * the Host header gives away, or by posting or opening a WebSocket across sites, which the Origin
 * header gives away.
 */
export function isForeignLoopbackRequest(
  { headers, method = "GET" }: RequestHead,
  bindHost: string,
  { upgrade = false, env = process.env }: { upgrade?: boolean; env?: NodeJS.ProcessEnv } = {},
): boolean {
  if (!isLoopbackBind(bindHost)) return false;
  if (!isTrustedHost(parseHttpHostHeader(headers.host), env)) return true;
  if (headers.origin === undefined) return false;
  if (!upgrade && SAFE_METHODS.has(method.toUpperCase())) return false;
  return !isTrustedHost(parseHttpOriginHeader(headers.origin), env);
}

export function resolveBindHost(flagValue?: string | null, envValue?: string | null): string {
  return flagValue?.trim() || envValue?.trim() || DEFAULT_BIND_HOST;
}

export function bindHostArgs(host: string | null | undefined): [string, string] {
  return ["--host", host || DEFAULT_BIND_HOST];
}

/**
 * Decides whether the session key may be written into the served page. The key runs commands on this
 * machine, so a page that others can open asks for it instead.
 */
export function applySessionKeyPolicy({
  host,
  sessionApiKey = null,
  authRequired = false,
  allowLanSessionKey = false,
  env = process.env,
  warn = console.warn,
}: {
  host: string | null | undefined;
  sessionApiKey?: string | null;
  authRequired?: boolean;
  allowLanSessionKey?: boolean;
  env?: NodeJS.ProcessEnv;
  warn?: (message: string) => void;
}): SessionKeyPolicy {
  const isLoopback = isLoopbackBind(host);
  const allowedHosts = [...resolveAllowedHosts(env)].join(", ");
  if ((isLoopback && !allowedHosts) || allowLanSessionKey || !sessionApiKey) {
    return { sessionApiKey: sessionApiKey || null, authRequired, strippedSessionKey: false };
  }
  const [exposure, wayOut] = isLoopback
    ? [
        `VQ_ALLOWED_HOSTS opens the page to ${allowedHosts}`,
        "Unset it for local mode, or pass --allow-lan-session-key only if everyone who opens the page there may run commands here.",
      ]
    : [
        `bind host ${host} is not loopback`,
        "Pass --host 127.0.0.1 (default) for local mode, or --allow-lan-session-key only if you accept LAN exposure.",
      ];
  warn(
    [
      `WARNING: ${exposure}; refusing to inject the session API key into HTML.`,
      "  The UI will use the API key entry screen (same as --public).",
      `  ${wayOut}`,
    ].join("\n"),
  );
  return { sessionApiKey: null, authRequired: true, strippedSessionKey: true };
}
