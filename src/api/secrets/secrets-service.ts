import { type SecretSummary, SettingsClient } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { fetchAllPages } from "#/api/cloud/fetch-all-pages.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { defineService } from "#/api/connect.ts";
import { withRetry } from "#/api/with-retry.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";

const CLOUD_PATH = "/api/v1/secrets";

/** Once more after an answer that was lost, the secret is missing: it is deleted all the same. */
async function sendDeletion(send: () => Promise<unknown>): Promise<void> {
  try {
    await withRetry(send);
  } catch (error) {
    if (getHttpStatus(error) !== 404) throw error;
  }
}

function onAgentServer({ backend }: ActiveBackend) {
  const openClient = () => new SettingsClient(getAgentServerClientOptions(backend));
  const deleteSecret = (name: string) => sendDeletion(() => openClient().deleteSecret(name));
  return {
    async getSecretsOrThrow(): Promise<SecretSummary[]> {
      const { secrets } = await withRetry(() => openClient().listSecrets());
      return secrets.map(({ name, description }) => ({ name, description }));
    },

    /** Replaces the value of a secret that has the name already. */
    async createSecret(name: string, value: string, description?: string): Promise<void> {
      await withRetry(() => openClient().upsertSecret({ name, value, description }));
    },

    /** Without a value the stored one stays. */
    async updateSecret(
      secretToEdit: string,
      name: string,
      description?: string,
      newValue?: string,
    ): Promise<void> {
      // An agent server can't rename. The new entry comes first, so that the value is never nowhere.
      const value = newValue ?? (await withRetry(() => openClient().getSecret(secretToEdit)));
      await withRetry(() => openClient().upsertSecret({ name, value, description }));
      if (name !== secretToEdit) await deleteSecret(secretToEdit);
    },

    deleteSecret,
  };
}

function onCloud(cloud: ActiveBackend): ReturnType<typeof onAgentServer> {
  const pathOf = (name: string) => `${CLOUD_PATH}/${encodePathSegment(name)}`;
  const send = (method: string, path: string, body?: unknown) =>
    callCloudProxy<void>({ ...cloud, method, path, body });
  const saveValue = (name: string, value: string, description?: string) =>
    withRetry(() => send("POST", CLOUD_PATH, { name, value, description }));
  return {
    getSecretsOrThrow: () => withRetry(() => fetchAllPages(cloud, `${CLOUD_PATH}/search`)),
    createSecret: saveValue,

    async updateSecret(secretToEdit, name, description, value) {
      // A name that is taken is refused here, before any value is lost: the cloud gives none back. Each
      // request is tried again by itself, since the old name is gone once this one has succeeded.
      await withRetry(() => send("PUT", pathOf(secretToEdit), { name, description }));
      if (value !== undefined) await saveValue(name, value, description);
    },

    deleteSecret: (name) => sendDeletion(() => send("DELETE", pathOf(name))),
  };
}

/** The user's own keys and tokens, which agents find by name. */
export const SecretsService = defineService((active) => {
  const calls = active.backend.kind === "cloud" ? onCloud(active) : onAgentServer(active);
  return {
    ...calls,

    /** Names and descriptions. Empty also when they can't be read. */
    async getSecrets(): Promise<SecretSummary[]> {
      try {
        return await calls.getSecretsOrThrow();
      } catch (error) {
        console.error("Failed to fetch secrets after retries:", error);
        return [];
      }
    },
  };
});
