import { getActiveCloudBackend } from "#/api/cloud/active-cloud-backend.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { getApiErrorBody } from "#/utils/errors/api-error-message.ts";

const GITLAB_RELAY_AVAILABILITY_PATH = "/api/v1/gitlab-relay/availability";

export type GitlabRelayAvailability = {
  available: boolean;
  /** The connection that the relay serves; null when it serves all. */
  git_provider_id: number | null;
};

/** Whether the organisation lets conversations reach GitLab through a relay of its own. */
export async function getGitlabRelayAvailability(): Promise<GitlabRelayAvailability> {
  const answer = await callCloudProxy({
    ...getActiveCloudBackend("GitLab relay availability requires a cloud backend."),
    method: "GET",
    path: GITLAB_RELAY_AVAILABILITY_PATH,
  });
  const { available, git_provider_id } = isRecord(answer) ? answer : {};
  return {
    available: available === true,
    git_provider_id: Number.isSafeInteger(git_provider_id) ? Number(git_provider_id) : null,
  };
}

/** Why the relay has refused a start; null when the failure has another cause. */
export function getGitlabRelayErrorCode(error: unknown): string | null {
  const body = getApiErrorBody(error);
  const detail = isRecord(body) ? body.detail : null;
  const code = isRecord(detail) ? detail.code : null;
  return typeof code === "string" && code.startsWith("gitlab_relay_") ? code : null;
}
