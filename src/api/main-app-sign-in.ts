import { getLockedCloudAuthMode } from "./backend-registry/page-config.ts";
import { AGENT_TAVREL_CLIENT_VERSION } from "./client-source.ts";

const MAIN_APP_AUTHENTICATE_PATH = "/api/authenticate";
const MAIN_APP_ANALYTICS_EVENTS_PATH = "/api/analytics/events";
const MAIN_APP_LOGIN_PATH = "/login";
const MAIN_APP_LOGIN_REDIRECT_PARAM = "returnTo";

/** The gate waits for the answer, and can do without it. */
const AUTHENTICATE_TIMEOUT_MS = 10_000;

const LOCAL_BROWSER_HOSTNAMES = new Set(["localhost", "127.0.0.1", "::1"]);

/** An address shows IPv6 names in brackets. */
export function isLocalBrowserHost(hostname = window.location.hostname): boolean {
  return LOCAL_BROWSER_HOSTNAMES.has(hostname.replace(/^\[|\]$/g, ""));
}

/** The cloud's own web app serves the page, and its cookie signs in. Not so on a developer's machine. */
export function shouldUseMainAppCookieAuth(): boolean {
  return getLockedCloudAuthMode() === "cookie" && !isLocalBrowserHost();
}

let isReported = false;

async function reportTavrelAuthenticated(): Promise<void> {
  if (isReported) return;
  isReported = true;
  await fetch(MAIN_APP_ANALYTICS_EVENTS_PATH, {
    method: "POST",
    credentials: "include",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify({
      event_type: "tavrel_authenticated",
      client_version: AGENT_TAVREL_CLIENT_VERSION,
    }),
  }).catch(() => {});
}

/** False when the user has to sign in. Fails when the web app gives no verdict. */
export async function authenticateWithMainAppCookie(): Promise<boolean> {
  const response = await fetch(MAIN_APP_AUTHENTICATE_PATH, {
    method: "POST",
    credentials: "include",
    signal: AbortSignal.timeout(AUTHENTICATE_TIMEOUT_MS),
  });
  if (response.status === 401) return false;
  if (!response.ok) throw new Error(`The sign-in could not be checked (${response.status}).`);
  void reportTavrelAuthenticated();
  return true;
}

export function buildMainAppLoginRedirect({
  pathname,
  search,
  hash,
}: Pick<Location, "pathname" | "search" | "hash">): string {
  const query = new URLSearchParams({
    [MAIN_APP_LOGIN_REDIRECT_PARAM]: pathname + search + hash,
  });
  return `${MAIN_APP_LOGIN_PATH}?${query}`;
}

/** The browser comes back to where it was; "Back" does not, which would only lead here again. */
export function redirectToMainAppLogin(): void {
  window.location.replace(buildMainAppLoginRedirect(window.location));
}
