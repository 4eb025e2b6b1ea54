/*
 * Lists and creates provider connections, directly on an agent server or through the proxy of a
 * cloud. The kind of the active backend decides which of the two variants serves. The cloud
 * variant takes its return type from the other, so callers need not know which one they have.
 */
import {
  AgentServerClient,
  type CreateProviderConnectionRequest,
  type ProviderConnection,
} from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { defineService } from "#/api/connect.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";

const PATH = "/api/llm/provider-connections";

function onAgentServer({ backend }: ActiveBackend) {
  const client = new AgentServerClient(getAgentServerClientOptions(backend));
  return {
    list: () => client.get<ProviderConnection[]>(PATH),
    create: (connection: CreateProviderConnectionRequest) =>
      client.post<ProviderConnection>(PATH, connection),
  };
}

function onCloud(cloud: ActiveBackend): ReturnType<typeof onAgentServer> {
  // The path below is built from the organisation's id, and there is no path of the user's own to
  // fall back on. The throw comes while the variant is built, before any request.
  if (!cloud.orgId) {
    throw new Error("Cloud provider connections require an organization-bound backend.");
  }
  const path = `/api/organizations/${encodePathSegment(cloud.orgId)}/provider-connections`;
  return {
    async list() {
      // A cloud wraps the list in an object where an agent server sends the bare array. Unwrapped,
      // {} becomes an empty list.
      const { connections } = await callCloudProxy<{ connections?: ProviderConnection[] }>({
        ...cloud,
        method: "GET",
        path,
      });
      return connections ?? [];
    },
    create: (connection) => callCloudProxy({ ...cloud, method: "POST", path, body: connection }),
  };
}

/** Keys that several LLM profiles share. They go to the backend and never come back. */
export const ProviderConnectionsService = defineService((active) =>
  active.backend.kind === "cloud" ? onCloud(active) : onAgentServer(active),
);
