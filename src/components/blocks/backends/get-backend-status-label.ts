/*
 * Picks one translation key for the state of a backend and translates it. The first check that
 * fits wins, so their order is part of the result: trouble with the key or the login comes first,
 * then whether there is a verdict at all, then the kind of failure.
 */
import type { TFunction } from "i18next";
import {
  isCloudBackendApiKeyOrNetworkHealthError,
  isCloudBackendLoggedOutHealthError,
  isInvalidBackendApiKeyHealthError,
  MISSING_BACKEND_API_KEY_ERROR,
} from "#/api/backend-registry/health-errors.ts";
import { hasMissingBackendApiKey } from "#/api/backend-health/probe-backend.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import type { BackendHealthStatus } from "#/hooks/backends/use-backends-health.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import {
  isBackendRequestTimeoutMessage,
  isCorsOrNetworkErrorMessage,
} from "#/utils/errors/user-facing-error.ts";

type Health = Pick<BackendHealthStatus, "isConnected" | "lastError">;

function getStatusKey(backend: Backend | undefined, health: Health | undefined): I18nKey {
  // Without a health report both values become null, which ends in the checking label unless the
  // key is missing.
  const { isConnected = null, lastError = null } = health ?? {};
  // What is wrong with the key holds before the first answer, too.
  const isKeyMissing = backend !== undefined && hasMissingBackendApiKey(backend);
  if (isKeyMissing || lastError === MISSING_BACKEND_API_KEY_ERROR) {
    return I18nKey.BACKEND$STATUS_DISCONNECTED_ADD_API_KEY;
  }
  if (isInvalidBackendApiKeyHealthError(lastError)) {
    return I18nKey.BACKEND$STATUS_DISCONNECTED_CHECK_API_KEY;
  }
  if (isCloudBackendLoggedOutHealthError(lastError)) return I18nKey.BACKEND$LOGGED_OUT;
  // Null means no verdict yet, so a network error that comes with null still reads as checking.
  // The failures below are told apart once isConnected is false.
  if (isConnected === null) return I18nKey.ONBOARDING$BACKEND_STATUS_CHECKING;
  if (isConnected) return I18nKey.ONBOARDING$BACKEND_STATUS_CONNECTED;

  const isNetworkError = isCorsOrNetworkErrorMessage(lastError);
  const isCloudAccessError = isNetworkError || isCloudBackendApiKeyOrNetworkHealthError(lastError);
  // Has to stay above the plain network check: a network error on a cloud gets this label, while
  // the same error on a local backend falls through to the one about the URL. A timeout on a cloud
  // passes by here and gets the tunnel label.
  if (backend?.kind === "cloud" && isCloudAccessError) {
    return I18nKey.BACKEND$STATUS_DISCONNECTED_CHECK_CLOUD_ACCESS;
  }
  if (isBackendRequestTimeoutMessage(lastError)) {
    return I18nKey.BACKEND$STATUS_DISCONNECTED_CHECK_TUNNEL;
  }
  if (isNetworkError) return I18nKey.BACKEND$STATUS_DISCONNECTED_CHECK_URL_OR_NETWORK;
  return I18nKey.ONBOARDING$BACKEND_STATUS_DISCONNECTED;
}

/** How a backend is, in a few words that say what to mend. */
export function getBackendStatusLabel(t: TFunction, backend?: Backend, health?: Health): string {
  return t(getStatusKey(backend, health));
}
