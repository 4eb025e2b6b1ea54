import { AgentServerClient } from "@velquin/agent-server-client";
import { normalizeHost, NoBackendAvailableError } from "#/api/agent-server-config.ts";
import { type ActiveBackend, isNoBackend } from "#/api/backend-registry/backend.ts";
import {
  AGENT_TAVREL_CLIENT_HEADERS,
  VELQUIN_TELEMETRY_DISTINCT_ID_HEADER,
} from "#/api/client-source.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { getTelemetryDistinctId } from "#/services/telemetry/telemetry.ts";

/** Where every backend, local or cloud, has its automations. */
const AUTOMATION_BASE_PATH = "/api/automation";

type AutomationRequest = {
  method: string;
  /** Below the automations' own path. */
  path: string;
  body?: unknown;
  timeoutSeconds: number;
};

/** Tells which client asks, and with the user's consent under which id its events are sent. */
async function buildAutomationRequestHeaders(): Promise<Record<string, string>> {
  const distinctId = await getTelemetryDistinctId();
  return {
    ...AGENT_TAVREL_CLIENT_HEADERS,
    ...(distinctId && { [VELQUIN_TELEMETRY_DISTINCT_ID_HEADER]: distinctId }),
  };
}

/** Stays with the given backend, also when the user switches meanwhile. */
export async function requestAutomation<Answer = unknown>(
  { backend, orgId }: ActiveBackend,
  { path, timeoutSeconds, ...request }: AutomationRequest,
): Promise<Answer> {
  if (isNoBackend(backend)) throw new NoBackendAvailableError();
  const automationRequest = {
    ...request,
    path: `${AUTOMATION_BASE_PATH}${path}`,
    headers: await buildAutomationRequestHeaders(),
  };
  if (backend.kind === "cloud") {
    return callCloudProxy<Answer>({ ...automationRequest, timeoutSeconds, backend, orgId });
  }
  const client = new AgentServerClient({
    host: normalizeHost(backend.host),
    apiKey: backend.apiKey.trim(),
    timeout: timeoutSeconds * 1000,
  });
  return client.request<Answer>(automationRequest);
}
