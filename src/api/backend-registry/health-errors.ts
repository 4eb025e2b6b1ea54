/** Screens tell these failures of a probe apart by their exact text, also after it was stored. */
export const INVALID_BACKEND_API_KEY_ERROR = "Invalid API key";
export const MISSING_BACKEND_API_KEY_ERROR = "API key required";
export const CLOUD_BACKEND_LOGGED_OUT_ERROR = "Logged out";
export const CLOUD_BACKEND_API_KEY_OR_NETWORK_ERROR = "Cloud API key or network issue";

type LastError = string | null | undefined;

export function isInvalidBackendApiKeyHealthError(lastError: LastError): boolean {
  return lastError === INVALID_BACKEND_API_KEY_ERROR;
}

export function isCloudBackendLoggedOutHealthError(lastError: LastError): boolean {
  return lastError === CLOUD_BACKEND_LOGGED_OUT_ERROR;
}

export function isCloudBackendApiKeyOrNetworkHealthError(lastError: LastError): boolean {
  return lastError === CLOUD_BACKEND_API_KEY_OR_NETWORK_ERROR;
}
