import { readFileSync } from "node:fs";
import { join } from "node:path";
import { DEFAULT_DRAV_API_BASE_URL } from "./tunnels/drav-address.ts";

type Section = { apiBaseUrl?: string; oauthClientId?: string };

/** A broken file is told by the launcher. Managed agents work without it. */
function readDefaults(): Section {
  const file = join(import.meta.dirname, "..", "..", "config", "defaults.json");
  try {
    return (JSON.parse(readFileSync(file, "utf8")) as { drav?: Section }).drav ?? {};
  } catch {
    return {};
  }
}

export function readDravConfig(env: NodeJS.ProcessEnv) {
  const { apiBaseUrl, oauthClientId } = readDefaults();
  return {
    apiBaseUrl: env.DRAV_API_BASE_URL || apiBaseUrl || DEFAULT_DRAV_API_BASE_URL,
    /** Null offers personal access tokens only. */
    oauthClientId: env.DO_OAUTH_CLIENT_ID || oauthClientId || null,
  };
}
