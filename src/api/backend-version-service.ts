/*
 * Asks a backend which versions it runs and brings the answer into one shape, with null for what
 * it doesn't tell. A cloud is asked through the proxy and an agent server directly, but both
 * answers are normalised in the same way. A failed request ends as null too, so a caller can't
 * tell it from a backend without known versions.
 */
import { ServerClient, type ServerInfo } from "@velquin/agent-server-client";
import { normalizeVersionText } from "#/utils/data/normalize-version-text.ts";
import { getAgentServerClientOptions } from "./agent-server-config.ts";
import { getActiveBackend } from "./backend-registry/active-backend-store.ts";
import type { ActiveBackend } from "./backend-registry/backend.ts";
import { callCloudProxy } from "./cloud/proxy.ts";

const TIMEOUT_SECONDS = 5;

export type BackendVersions = Record<
  "serviceVersion" | "sdkVersion" | "toolsVersion" | "workspaceVersion",
  string | null
>;

async function fetchServerInfo({ backend, orgId }: ActiveBackend): Promise<ServerInfo> {
  if (backend.kind === "cloud") {
    const request = { method: "GET", path: "/server_info", timeoutSeconds: TIMEOUT_SECONDS };
    return callCloudProxy<ServerInfo>({ ...request, backend, orgId });
  }
  // The proxy takes the limit as 5 seconds, this client as 5 * 1000 = 5000.
  const options = getAgentServerClientOptions({
    host: backend.host,
    sessionApiKey: backend.apiKey,
    timeout: TIMEOUT_SECONDS * 1000,
  });
  return new ServerClient(options).getServerInfo();
}

export const BackendVersionService = {
  /** Null when the backend tells none, or nothing at all. */
  async getBackendVersions(active = getActiveBackend()): Promise<BackendVersions | null> {
    // Object(null) is an empty object, so after a failure the fields below are undefined instead
    // of throwing.
    const info = Object(await fetchServerInfo(active).catch(() => null)) as ServerInfo;
    const versions = {
      serviceVersion: normalizeVersionText(info.version ?? info.app_version),
      sdkVersion: normalizeVersionText(info.sdk_version),
      toolsVersion: normalizeVersionText(info.tools_version),
      workspaceVersion: normalizeVersionText(info.workspace_version),
    };
    return Object.values(versions).some(Boolean) ? versions : null;
  },
};
