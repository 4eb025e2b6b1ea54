import type { Backend } from "./backend.ts";
import {
  getAgentServerBaseUrl,
  getBakedSessionApiKey,
  getCookieAuthCloudHost,
  getLockedCloudHost,
} from "./page-config.ts";

export const SEEDED_DEFAULT_BACKEND_ID = "default-local";
export const LOCKED_CLOUD_BACKEND_ID = "locked-cloud";

/** The agent server that comes with the page. Once registered, it is the user's like any other. */
export function makeDefaultLocalBackend(): Backend | null {
  const host = getAgentServerBaseUrl();
  const apiKey = getBakedSessionApiKey();
  if (getLockedCloudHost() || !host || !apiKey) return null;
  return { id: SEEDED_DEFAULT_BACKEND_ID, name: "Local", host, apiKey, kind: "local" };
}

/** The cloud that serves the page and binds it to itself. */
export function makeLockedCloudBackend(): Backend | null {
  const host = getCookieAuthCloudHost();
  if (!host) return null;
  return {
    id: LOCKED_CLOUD_BACKEND_ID,
    name: "Velquin Cloud",
    host,
    apiKey: "",
    kind: "cloud",
    authMode: "cookie",
  };
}
