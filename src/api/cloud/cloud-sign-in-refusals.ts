import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";

/** The ids of the clouds. A refusal itself looks just like one of an agent server. */
const refusingBackends = new WeakMap<object, string>();

/** Takes note when the error is a cloud's answer to a caller that isn't signed in. */
export function recordCloudSignInRefusal(backendId: string, error: unknown): void {
  if (isSdkHttpStatusError(error, 401)) refusingBackends.set(error, backendId);
}

/** The user is logged out of the active cloud, which the page tells in its own way. */
export function isActiveCloudBackendAuthError(error: unknown): boolean {
  return error instanceof Error && refusingBackends.get(error) === getActiveBackend().backend.id;
}
