import { type SecretSummary, SettingsClient } from "@velquin/agent-server-client";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";
import { getAgentServerClientOptions } from "./agent-server-config.ts";
import { isCloudActive } from "./cloud/active-cloud-backend.ts";
import {
  deleteCloudSecret,
  fetchCloudSecrets,
  saveCloudSecret,
} from "./cloud/secrets-service.api.ts";
import { withRetry } from "./with-retry.ts";

/** One client for all steps and attempts of a task, which so end where they began. */
const openClient = () => new SettingsClient(getAgentServerClientOptions());

async function listLocalSecrets(): Promise<SecretSummary[]> {
  const client = openClient();
  const { secrets } = await withRetry(() => client.listSecrets());
  return secrets.map(({ name, description }) => ({ name, description }));
}

/** An agent server can't rename. The new entry comes first, so that the value is never nowhere. */
async function updateLocalSecret(
  secretToEdit: string,
  name: string,
  description: string | undefined,
  newValue: string | undefined,
): Promise<void> {
  const client = openClient();
  const value = newValue ?? (await withRetry(() => client.getSecret(secretToEdit)));
  await withRetry(() => client.upsertSecret({ name, value, description }));
  if (name !== secretToEdit) await deleteLocalSecret(secretToEdit, client);
}

async function deleteLocalSecret(name: string, client = openClient()): Promise<void> {
  await withRetry(() => client.deleteSecret(name));
}

async function unlessMissing(deletion: Promise<void>): Promise<void> {
  try {
    await deletion;
  } catch (error) {
    if (getHttpStatus(error) !== 404) throw error;
  }
}

/** The user's own keys and tokens, which agents find by name. */
export const SecretsService = {
  /** Names and descriptions. Empty also when they can't be read. */
  async getSecrets(): Promise<SecretSummary[]> {
    try {
      return await SecretsService.getSecretsOrThrow();
    } catch (error) {
      console.error("Failed to fetch secrets after retries:", error);
      return [];
    }
  },

  async getSecretsOrThrow(): Promise<SecretSummary[]> {
    return isCloudActive() ? fetchCloudSecrets() : listLocalSecrets();
  },

  /** Replaces the value of a secret that has the name already. */
  async createSecret(name: string, value: string, description?: string): Promise<void> {
    if (isCloudActive()) return saveCloudSecret({ name, value, description });
    const client = openClient();
    await withRetry(() => client.upsertSecret({ name, value, description }));
  },

  /** Without a value the stored one stays. */
  async updateSecret(
    secretToEdit: string,
    name: string,
    description?: string,
    value?: string,
  ): Promise<void> {
    return isCloudActive()
      ? saveCloudSecret({ previousName: secretToEdit, name, description, value })
      : updateLocalSecret(secretToEdit, name, description, value);
  },

  async deleteSecret(name: string): Promise<void> {
    await unlessMissing(isCloudActive() ? deleteCloudSecret(name) : deleteLocalSecret(name));
  },
};
