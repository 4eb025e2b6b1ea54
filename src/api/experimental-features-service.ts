import { type ExperimentalFeature, SettingsClient } from "@velquin/agent-server-client";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { getAgentServerClientOptions } from "./agent-server-config.ts";
import type { Backend } from "./backend-registry/backend.ts";

const openClient = ({ host, apiKey }: Backend) =>
  new SettingsClient(getAgentServerClientOptions({ host, sessionApiKey: apiKey }));

/** The switches of an agent server. Clouds have none, and neither have older servers. */
export async function listExperimentalFeatures(backend: Backend): Promise<ExperimentalFeature[]> {
  if (backend.kind === "cloud") return [];
  try {
    return await openClient(backend).listExperimentalFeatures();
  } catch (error) {
    if (isSdkHttpStatusError(error, 404)) return [];
    throw error;
  }
}

export async function updateExperimentalFeature(
  backend: Backend,
  key: string,
  enabled: boolean,
): Promise<ExperimentalFeature> {
  return openClient(backend).updateExperimentalFeature(key, enabled);
}
