import { AgentServerClient } from "@velquin/agent-server-client";
import { normalizeHost, NoBackendAvailableError } from "#/api/agent-server-config.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { type ActiveBackend, isNoBackend } from "#/api/backend-registry/backend.ts";
import {
  AGENT_TAVREL_CLIENT_HEADERS,
  VELQUIN_TELEMETRY_DISTINCT_ID_HEADER,
} from "#/api/client-source.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { getTelemetryDistinctId } from "#/services/telemetry/telemetry.ts";

/** Where every backend, local or cloud, has its automations. */
export const AUTOMATION_BASE_PATH = "/api/automation";

/** What is undefined is left out. */
export type AutomationQuery = Record<string, string | number | boolean | undefined>;

type AutomationRequest = {
  method: string;
  /** Below the automations' own path. */
  path: string;
  query?: AutomationQuery;
  body?: unknown;
  responseType?: "arrayBuffer" | "text";
  /** Absent: a cloud's client waits as long as it does for everything, a local one for the answer. */
  timeoutSeconds?: number;
};

/** Some 25 days. The clients have a limit of their own when they get none, and no timer is longer. */
const NO_LIMIT_MS = 2 ** 31 - 1;

/** Tells which client asks, and with the user's consent under which id its events are sent. */
export async function buildAutomationRequestHeaders(): Promise<Record<string, string>> {
  const distinctId = await getTelemetryDistinctId();
  return {
    ...AGENT_TAVREL_CLIENT_HEADERS,
    ...(distinctId && { [VELQUIN_TELEMETRY_DISTINCT_ID_HEADER]: distinctId }),
  };
}

export function withQuery(path: string, query: AutomationQuery = {}): string {
  const given = Object.entries(query).filter(([, value]) => value !== undefined);
  const text = new URLSearchParams(given.map(([name, value]) => [name, String(value)])).toString();
  return text ? `${path}?${text}` : path;
}

/** Stays with the given backend, also when the user switches meanwhile. */
export async function requestAutomation<Answer = unknown>(
  { backend, orgId }: ActiveBackend,
  { path, query, timeoutSeconds, ...request }: AutomationRequest,
): Promise<Answer> {
  if (isNoBackend(backend)) throw new NoBackendAvailableError();
  if (!offers(backend, "automations")) throw new Error("Hosted agents have no automations.");
  const automationRequest = {
    ...request,
    path: withQuery(AUTOMATION_BASE_PATH + path, query),
    headers: await buildAutomationRequestHeaders(),
  };
  if (backend.kind === "cloud") {
    return callCloudProxy<Answer>({ ...automationRequest, timeoutSeconds, backend, orgId });
  }
  const client = new AgentServerClient({
    host: normalizeHost(backend.host),
    apiKey: backend.apiKey.trim(),
    timeout: timeoutSeconds ? timeoutSeconds * 1000 : NO_LIMIT_MS,
  });
  return client.request<Answer>(automationRequest);
}
