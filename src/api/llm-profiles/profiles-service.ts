import {
  type LlmConfig,
  type LlmProfileValidation,
  type ProfileChange,
  ProfilesClient,
  type SaveLlmProfileRequest,
} from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { defineService } from "#/api/connect.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";
import { readProfileList } from "./read-profile-list.ts";

const VALIDATION_TIMEOUT_MS = 30_000;

export function isAbortLike(error: unknown): boolean {
  const { name, cause } = Object(error) as { name?: unknown; cause?: unknown };
  const names = [name, (Object(cause) as { name?: unknown }).name];
  return names.includes("AbortError") || names.includes("TimeoutError");
}

/** Whether a validation failed for a reason that says nothing about the profile. */
function leavesProfileUnjudged(error: unknown): boolean {
  // Older servers answer 404.
  const status = getHttpStatus(error) ?? 0;
  return status === 404 || status === 429 || status >= 500 || isAbortLike(error);
}

function onAgentServer({ backend }: ActiveBackend) {
  const client = new ProfilesClient(getAgentServerClientOptions(backend));
  return {
    listProfiles: async () => readProfileList(await client.listProfiles(), "profiles"),

    /**
     * Whoever saves what this returns asks for "encrypted" secrets: others come without their value. A
     * cloud never gives any.
     */
    getProfile: (name: string, exposeSecrets?: "encrypted") =>
      client.getProfile(name, { exposeSecrets }),

    /** Creates the profile, or replaces the one of that name. */
    saveProfile: (name: string, request: SaveLlmProfileRequest) =>
      client.saveProfile(name, request),

    deleteProfile: (name: string) => client.deleteProfile(name),
    renameProfile: (name: string, newName: string) => client.renameProfile(name, newName),
    activateProfile: (name: string) => client.activateProfile(name),

    /** Asks the model for a minimal answer. Null when nothing can be said: then save without it. */
    async validateProfile(
      name: string,
      request: SaveLlmProfileRequest,
    ): Promise<LlmProfileValidation | null> {
      const patient = new ProfilesClient(
        getAgentServerClientOptions({ ...backend, timeout: VALIDATION_TIMEOUT_MS }),
      );
      try {
        return await patient.validateProfile(name, request);
      } catch (error) {
        if (leavesProfileUnjudged(error)) return null;
        throw error;
      } finally {
        patient.close();
      }
    },
  };
}

function onCloud(cloud: ActiveBackend): ReturnType<typeof onAgentServer> {
  // API keys from before they were bound to an organisation reach the user's own profiles only.
  const path = cloud.orgId
    ? `/api/organizations/${encodePathSegment(cloud.orgId)}/profiles`
    : "/api/v1/settings/profiles";
  const pathOf = (name: string) => `${path}/${encodePathSegment(name)}`;
  const post = <Answer = ProfileChange>(target: string, body: unknown) =>
    callCloudProxy<Answer>({ ...cloud, method: "POST", path: target, body });
  return {
    listProfiles: () => callCloudProxy({ ...cloud, method: "GET", path }),

    async getProfile(name) {
      // An organisation's profile has its configuration in "llm", a user's own in "config".
      const profile = await callCloudProxy<{
        name: string;
        config?: LlmConfig;
        llm?: LlmConfig;
        api_key_set?: boolean;
      }>({ ...cloud, method: "GET", path: pathOf(name) });
      return {
        name: profile.name,
        config: profile.config ?? profile.llm ?? {},
        api_key_set: profile.api_key_set ?? false,
      };
    },

    saveProfile: (name, request) => post(pathOf(name), request),
    deleteProfile: (name) => callCloudProxy({ ...cloud, method: "DELETE", path: pathOf(name) }),
    renameProfile: (name, newName) => post(`${pathOf(name)}/rename`, { new_name: newName }),

    async activateProfile(name) {
      const { llm, model, ...change } = await post<
        ProfileChange & { llm?: LlmConfig | null; model?: string | null }
      >(`${pathOf(name)}/activate`, {});
      return { name: change.name, message: change.message, llm_applied: (model ?? llm) != null };
    },

    validateProfile: async () => null,
  };
}

/** The named LLM configurations of a backend. */
export const ProfilesService = defineService((active) =>
  active.backend.kind === "cloud" ? onCloud(active) : onAgentServer(active),
);
