/*
 * Lists, creates, changes and deletes the provider connections of the organisation selected on the
 * active cloud. The calls go through request, which builds the path from that organisation, so
 * callers pass no more than an id and the fields to send.
 */
import type {
  CreateProviderConnectionRequest,
  ProviderConnection,
} from "@velquin/agent-server-client";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { getActiveCloudBackend } from "./active-cloud-backend.ts";
import { callCloudProxy } from "./proxy.ts";

function request<Answer>(method: string, subPath: string, body?: unknown): Promise<Answer> {
  const target = getActiveCloudBackend("Cloud provider-connections call requires a cloud backend.");
  // This must come before the path is built, which needs an organisation. request itself throws at
  // once, but its callers are async and turn that into a rejected promise.
  if (!target.orgId) {
    throw new Error("Cloud provider connections require an organization-bound backend.");
  }
  const base = `/api/organizations/${encodePathSegment(target.orgId)}/provider-connections`;
  return callCloudProxy({ ...target, method, path: base + subPath, body });
}

const connectionPath = (id: string) => `/${encodePathSegment(id)}`;

export async function fetchCloudProviderConnections(): Promise<ProviderConnection[]> {
  // An answer without the field counts as an empty list, so callers can go through the result
  // without a check.
  const { connections } = await request<{ connections?: ProviderConnection[] }>("GET", "");
  return connections ?? [];
}

export async function createCloudProviderConnection(
  connection: CreateProviderConnectionRequest,
): Promise<ProviderConnection> {
  return request("POST", "", connection);
}

export async function updateCloudProviderConnection(
  id: string,
  change: Partial<CreateProviderConnectionRequest>,
): Promise<ProviderConnection> {
  return request("PATCH", connectionPath(id), change);
}

export async function deleteCloudProviderConnection(id: string): Promise<{ success: boolean }> {
  return request("DELETE", connectionPath(id));
}
