import { CloudClient, type CloudRequest } from "@velquin/agent-server-client";
import { getAgentServerHeaders, NoBackendAvailableError } from "#/api/agent-server-config.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { getAgentServerBaseUrl } from "#/api/backend-registry/page-config.ts";
import { activeOrgForBackend } from "./active-cloud-backend.ts";
import { recordCloudSignInRefusal } from "./cloud-sign-in-refusals.ts";
import { recordOrganizationSuspension } from "./organization-suspension-store.ts";
import { takeTurn } from "./take-turn.ts";

const TIMEOUT_MS = 30_000;
const QUESTION_TIMEOUT_S = 10;

export type CloudProxyRequest = CloudRequest & {
  /** Absent: the active backend. */
  backend?: Backend;
  /** Absent: the organisation selected on the backend. Null: none. */
  orgId?: string | null;
  /** It only asks how the backend is, and can wait while the user works with another one. */
  isQuestion?: boolean;
};

/** A page may not speak to another origin: the server behind its own passes the requests on. */
function createCloudClient({ host, apiKey }: Backend, orgId: string | null): CloudClient {
  const proxyHost = getAgentServerBaseUrl();
  const proxy = proxyHost ? { host: proxyHost, headers: getAgentServerHeaders() } : null;
  return new CloudClient({ host, apiKey, orgId, timeout: TIMEOUT_MS, proxy });
}

/** The one way to a cloud. Fails with what the client fails with. */
export async function callCloudProxy<Answer = unknown>({
  backend = getActiveBackend().backend,
  orgId = activeOrgForBackend(backend),
  headers,
  isQuestion = false,
  ...request
}: CloudProxyRequest): Promise<Answer> {
  if (backend.kind !== "cloud") throw new Error("Cloud calls require a cloud backend.");
  const client = createCloudClient(backend, orgId);
  // Only a proxy can reach the host that runs a conversation.
  if (request.hostOverride && !client.proxy) throw new NoBackendAvailableError();
  try {
    return await takeTurn(isQuestion ? backend.id : null, (kind) =>
      client.request<Answer>({
        ...(kind === "question" && { timeoutSeconds: QUESTION_TIMEOUT_S }),
        ...request,
        headers: orgId ? { ...headers, "X-Org-Id": orgId } : headers,
      }),
    );
  } catch (error) {
    recordOrganizationSuspension(backend.id, orgId, error);
    if (!request.hostOverride) recordCloudSignInRefusal(backend.id, error);
    throw error;
  }
}
