import type { SecretSummary } from "@velquin/agent-server-client";
import { withRetry } from "#/api/with-retry.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { getActiveCloudBackend } from "./active-cloud-backend.ts";
import { fetchAllPages } from "./fetch-all-pages.ts";
import { callCloudProxy } from "./proxy.ts";

const SECRETS_PATH = "/api/v1/secrets";

const getTarget = () => getActiveCloudBackend("Cloud secrets call requires a cloud backend.");
const secretPath = (name: string) => `${SECRETS_PATH}/${encodePathSegment(name)}`;

export async function fetchCloudSecrets(): Promise<SecretSummary[]> {
  const target = getTarget();
  return withRetry(() => fetchAllPages(target, `${SECRETS_PATH}/search`));
}

export type CloudSecretChange = {
  name: string;
  /** Absent: the stored value stays. */
  value?: string;
  description?: string;
  /** The name of the secret that is edited; absent for a new one. */
  previousName?: string;
};

export async function saveCloudSecret({
  name,
  value,
  description,
  previousName,
}: CloudSecretChange): Promise<void> {
  const target = getTarget();
  // A name that is taken is refused here, before any value is lost: the cloud gives none back. Each
  // request is tried again by itself, since the old name is gone once this one has succeeded.
  if (previousName !== undefined) {
    const path = secretPath(previousName);
    const body = { name, description };
    await withRetry(() => callCloudProxy({ ...target, method: "PUT", path, body }));
  }
  if (value !== undefined) {
    const body = { name, value, description };
    await withRetry(() => callCloudProxy({ ...target, method: "POST", path: SECRETS_PATH, body }));
  }
}

export async function deleteCloudSecret(name: string): Promise<void> {
  const request = { ...getTarget(), method: "DELETE", path: secretPath(name) };
  await withRetry(() => callCloudProxy(request));
}
