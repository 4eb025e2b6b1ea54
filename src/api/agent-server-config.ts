import type { ClientOptions } from "@velquin/agent-server-client";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import {
  getEffectiveLocalBackend,
  getRegisteredBackends,
} from "./backend-registry/active-backend-store.ts";
import type { Backend, BackendKind } from "./backend-registry/backend.ts";
import {
  getAgentServerBaseUrl,
  getBakedSessionApiKey,
  getCookieAuthCloudHost,
  normalizeBaseUrl,
} from "./backend-registry/page-config.ts";

declare global {
  /** True where the page is open to the public and so comes without a session key. */
  var __AGENT_TAVREL_AUTH_REQUIRED__: unknown;
}

export class NoBackendAvailableError extends Error {
  override readonly name = "NoBackendAvailableError";

  constructor() {
    super("No backend is configured.");
  }
}

export type ClientOverrides = {
  /** Only a backend has one. Nothing of the active one then completes it. */
  kind?: BackendKind;
  /** Wins over the host of `conversationUrl`. */
  host?: string;
  /** As an agent server reports it; tells its host and the conversation's id. */
  conversationUrl?: string | null;
  conversationId?: string;
  /** An empty text sends no key at all; null and undefined leave the choice to the next source. */
  sessionApiKey?: string | null;
  apiKey?: string | null;
  workingDir?: string;
  /** Milliseconds. */
  timeout?: number;
};

export function normalizeHost(host: string): string {
  return host.replace(/\/+$/, "");
}

/** What every client of an agent server is built with: the active backend's, unless told otherwise. */
export function getAgentServerClientOptions(overrides: ClientOverrides = {}): ClientOptions {
  const { kind, conversationUrl, timeout } = overrides;
  const backend = kind ? null : getEffectiveLocalBackend();
  const isAddressed = Boolean(backend || overrides.host || conversationUrl);
  // A cloud's key is for the cloud only.
  if (kind === "cloud" || !isAddressed) throw new NoBackendAvailableError();
  const host =
    overrides.host || (conversationUrl ? buildHttpBaseUrl(conversationUrl) : backend?.host);
  return {
    host: normalizeHost(host ?? ""),
    apiKey: (overrides.sessionApiKey ?? overrides.apiKey ?? backend?.apiKey) || undefined,
    conversationId:
      overrides.conversationId ??
      /\/api\/conversations\/([^/?#]+)/.exec(conversationUrl ?? "")?.[1],
    workingDir: overrides.workingDir ?? getAgentServerWorkingDir(),
    timeout,
  };
}

/** The same for the client that reads the events of one conversation. */
export function getConversationClientOptions(overrides: ClientOverrides = {}) {
  const { host, conversationId, apiKey, timeout = 60_000 } = getAgentServerClientOptions(overrides);
  return { baseUrl: host, conversationId, apiKey, timeout };
}

/** The parts of the page's own address that a conversation's address is completed with. */
type PageAddress = Pick<Location, "protocol" | "host" | "hostname">;

/** Null for a relative address, and for one that can't be read: the page's own then holds. */
function parseConversationUrl(conversationUrl: string | null | undefined): URL | null {
  if (!conversationUrl || conversationUrl.startsWith("/")) return null;
  return URL.canParse(conversationUrl) ? new URL(conversationUrl) : null;
}

const LOOPBACK_NAMES = ["localhost", "127.0.0.1"];

/**
 * Host and port of a conversation's agent server. To a page that another machine has opened, the
 * server's "localhost" is the machine that served the page.
 */
function extractBaseHost(
  conversationUrl: string | null | undefined,
  page: PageAddress = window.location,
): string {
  const address = parseConversationUrl(conversationUrl);
  if (!address) return page.host;
  const isElsewhere =
    LOOPBACK_NAMES.includes(address.hostname) && !LOOPBACK_NAMES.includes(page.hostname);
  return isElsewhere ? `${page.hostname}:${address.port}` : address.host;
}

/** The path that a proxy has put in front of the agent server's routes. */
function extractPathPrefix(conversationUrl: string | null | undefined): string {
  const pathname = parseConversationUrl(conversationUrl)?.pathname ?? "";
  return pathname.replace(/\/api\/conversations.*$/s, "").replace(/\/$/, "");
}

function isSecure(conversationUrl: string | null | undefined, page: PageAddress): boolean {
  const address = parseConversationUrl(conversationUrl);
  return page.protocol === "https:" || address?.protocol === "https:";
}

export function buildHttpBaseUrl(
  conversationUrl: string | null | undefined,
  page: PageAddress = window.location,
): string {
  const scheme = isSecure(conversationUrl, page) ? "https" : "http";
  return `${scheme}://${extractBaseHost(conversationUrl, page)}${extractPathPrefix(conversationUrl)}`;
}

/** Where the conversation's events are streamed; null without a conversation. */
export function buildWebSocketUrl(
  conversationId: string | null | undefined,
  conversationUrl: string | null | undefined,
  page: PageAddress = window.location,
): string | null {
  if (!conversationId) return null;
  const base = buildHttpBaseUrl(conversationUrl, page).replace(/^http/, "ws");
  return `${base}/sockets/session/${encodePathSegment(conversationId)}`;
}

/** Below the agent server's home directory. */
const DEFAULT_WORKING_DIR = "workspace/project";

/** A development build can name a directory of the machine that serves the page. */
export function getAgentServerWorkingDir(): string {
  return (import.meta.env.WEBUI_WORKING_DIR as string | undefined) || DEFAULT_WORKING_DIR;
}

/** Goes by the address: the user may have pointed the first backend at another server. */
export function isServedOriginHost(backendHost: string): boolean {
  const origin = normalizeBaseUrl(getAgentServerBaseUrl());
  return origin !== null && origin === normalizeBaseUrl(backendHost);
}

/** The agent server that serves the page. A managed agent can be reached through it as well. */
export function isHostingBackend({ kind, host, dravSessionId }: Backend): boolean {
  return kind === "local" && !dravSessionId && isServedOriginHost(host);
}

/** Whoever has this server has the page already. Every other one may be a stranger's. */
export function servesPage(backend: Backend): boolean {
  if (backend.kind === "cloud") return backend.host === getCookieAuthCloudHost();
  return isHostingBackend(backend);
}

/** Where a backend's new conversations get their directories. */
export function getWorkspaceRootForBackend(backendHost: string): string {
  return isServedOriginHost(backendHost) ? getAgentServerWorkingDir() : DEFAULT_WORKING_DIR;
}

export function buildConversationWorkingDirForBackend(
  conversationId: string,
  backendHost: string,
): string {
  const root = getWorkspaceRootForBackend(backendHost).replace(/\/+$/, "");
  return `${root}/${encodePathSegment(conversationId.replaceAll("-", ""))}`;
}

/**
 * What the agent server behind the page's own origin asks for. Open to the public, the page comes
 * without a key, but the user has typed one into that server's entry.
 */
export function getAgentServerHeaders(): Record<string, string> {
  const key = getBakedSessionApiKey() ?? getRegisteredBackends().find(isHostingBackend)?.apiKey;
  return key ? { "X-Session-API-Key": key } : {};
}

export function isAuthRequired(): boolean {
  return globalThis.__AGENT_TAVREL_AUTH_REQUIRED__ === true;
}

/** The user has to type the session key. */
export function isAuthRequiredAndMissing(): boolean {
  return isAuthRequired() && !getBakedSessionApiKey();
}

/** What a form for a new backend starts with. */
export function getAgentServerFormDefaults() {
  return {
    baseUrl: getAgentServerBaseUrl() ?? "",
    sessionApiKey: getBakedSessionApiKey() ?? "",
  };
}
