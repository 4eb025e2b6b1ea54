import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";

/** An older backend doesn't have what was asked for. */
export function isUnsupportedEndpointError(error: unknown): boolean {
  const status = getHttpStatus(error);
  return status === 404 || status === 405;
}
