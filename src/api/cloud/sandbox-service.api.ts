import type { SandboxStatus } from "@velquin/agent-server-client";
import { getActiveCloudBackend } from "./active-cloud-backend.ts";
import { callCloudProxy } from "./proxy.ts";

/** Where a cloud runs a conversation. */
export type CloudSandbox = {
  id: string;
  status: SandboxStatus;
  session_api_key: string | null;
  /** Among them "AGENT_SERVER" and "VSCODE"; null while it doesn't run. */
  exposed_urls: { name: string; url: string }[] | null;
};

/** With null for a sandbox that the cloud doesn't know. */
export async function batchGetCloudSandboxes(ids: string[]): Promise<(CloudSandbox | null)[]> {
  if (ids.length === 0) return [];
  const query = new URLSearchParams(ids.map((id) => ["id", id]));
  const sandboxes = await callCloudProxy<(CloudSandbox | null)[] | null>({
    ...getActiveCloudBackend("Cloud sandboxes call requires a cloud backend."),
    method: "GET",
    path: `/api/v1/sandboxes?${query}`,
  });
  return sandboxes ?? [];
}
