import type { BackendAuthMode } from "./backend.ts";
import { isSameCloudHost, normalizeCloudHost } from "./cloud-host.ts";

declare global {
  /** Written into the page by whoever serves it. */
  var __AGENT_TAVREL_SESSION_API_KEY__: unknown;
  var __AGENT_TAVREL_LOCK_TO_CLOUD__: unknown;
}

/** The session key of the agent server behind the page's own origin. */
export function getBakedSessionApiKey(): string | null {
  const key = globalThis.__AGENT_TAVREL_SESSION_API_KEY__;
  return (typeof key === "string" && key.trim()) || null;
}

/** The page's own origin, which passes calls on to an agent server. None while it is rendered ahead. */
export function getAgentServerBaseUrl(): string | null {
  return typeof window === "undefined" ? null : window.location.origin;
}

/** The only cloud that this page may work with, if it is bound to one. */
export function getLockedCloudHost(): string | null {
  const host = globalThis.__AGENT_TAVREL_LOCK_TO_CLOUD__;
  return typeof host === "string" ? normalizeCloudHost(host) : null;
}

/** The page's origin when the cloud that it is bound to serves it: the browser's cookie then signs in. */
export function getCookieAuthCloudHost(): string | null {
  const origin = getAgentServerBaseUrl();
  return isSameCloudHost(origin, getLockedCloudHost()) ? origin : null;
}

export function getLockedCloudAuthMode(): BackendAuthMode {
  return getCookieAuthCloudHost() ? "cookie" : "api-key";
}

/** An address without its last "/" and with a scheme: the page's own when it was typed without one. */
export function normalizeBaseUrl(value: string | null | undefined): string | null {
  const address = value?.trim().replace(/\/$/, "");
  if (!address) return null;
  if (/^https?:\/\//i.test(address)) return address;
  return `${typeof window === "undefined" ? "http:" : window.location.protocol}//${address}`;
}
