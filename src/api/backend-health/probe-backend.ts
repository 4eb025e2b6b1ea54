import { isDefinitiveLocalBackendError } from "#/api/agent-server-compatibility/agent-server-errors.ts";
import { validateLocalBackend } from "#/api/agent-server-compatibility/agent-server-info.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import {
  getCloudOrganizations,
  getCurrentCloudApiKey,
} from "#/api/cloud/organization-service.api.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import {
  isCorsOrNetworkError,
  isCorsOrNetworkErrorMessage,
} from "#/utils/errors/user-facing-error.ts";
import {
  CLOUD_BACKEND_API_KEY_OR_NETWORK_ERROR,
  CLOUD_BACKEND_LOGGED_OUT_ERROR,
  MISSING_BACKEND_API_KEY_ERROR,
} from "#/api/backend-registry/health-errors.ts";

/** For each request to an agent server. A cloud has the time of its own client. */
const PROBE_TIMEOUT_MS = 4000;
const PROBE_RETRY_ATTEMPTS = 2;
const PROBE_RETRY_DELAY_MS = 300;
const REFRESH_INTERVAL_MS = 30_000;
const CLOUD_REFRESH_INTERVAL_MS = 300_000;

/** An agent server may end at any moment, so the user's return to the page is a reason to ask, too. */
export function getProbeSchedule({ kind }: Backend): { interval: number; onReturn: boolean } {
  return kind === "cloud"
    ? { interval: CLOUD_REFRESH_INTERVAL_MS, onReturn: false }
    : { interval: REFRESH_INTERVAL_MS, onReturn: true };
}

/** Only earlier versions stored this text for a cloud: they called it without a proxy. */
export function isOutdatedVerdict({ kind }: Backend, lastError: string | null | undefined) {
  return kind === "cloud" && isCorsOrNetworkErrorMessage(lastError);
}

export function hasMissingBackendApiKey({ kind, authMode, apiKey }: Backend): boolean {
  return kind === "cloud" && authMode !== "cookie" && apiKey.trim() === "";
}

/** Fails with what is wrong with the backend. */
async function probeBackend(backend: Backend): Promise<true> {
  if (backend.kind === "local") {
    await validateLocalBackend(backend, PROBE_TIMEOUT_MS);
    return true;
  }
  if (hasMissingBackendApiKey(backend)) throw new Error(MISSING_BACKEND_API_KEY_ERROR);
  try {
    if (backend.authMode === "cookie") await getCloudOrganizations(backend);
    else await getCurrentCloudApiKey(backend);
    return true;
  } catch (error) {
    if (isSdkHttpStatusError(error, 401)) throw new Error(CLOUD_BACKEND_LOGGED_OUT_ERROR);
    if (isCorsOrNetworkError(error)) throw new Error(CLOUD_BACKEND_API_KEY_OR_NETWORK_ERROR);
    throw error;
  }
}

const DECIDED_ERRORS: unknown[] = [MISSING_BACKEND_API_KEY_ERROR, CLOUD_BACKEND_LOGGED_OUT_ERROR];

function isRetryableProbeError(error: unknown): boolean {
  if (isDefinitiveLocalBackendError(error)) return false;
  return !(error instanceof Error && DECIDED_ERRORS.includes(error.message));
}

/** One verdict from up to three probes, so that a single lost request doesn't count as a failure. */
export async function probeBackendWithQuickRetry(backend: Backend): Promise<true> {
  for (let retriesLeft = PROBE_RETRY_ATTEMPTS; ; retriesLeft--) {
    try {
      return await probeBackend(backend);
    } catch (error) {
      if (retriesLeft === 0 || !isRetryableProbeError(error)) throw error;
      await new Promise((resolve) => setTimeout(resolve, PROBE_RETRY_DELAY_MS));
    }
  }
}
