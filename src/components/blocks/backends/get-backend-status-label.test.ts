/*
 * Runs getBackendStatusLabel through a table of backends and health values and compares the
 * translation key it picks. The rows pin down the order of its checks as well as the keys: where
 * several labels could apply, the expected one shows which wins.
 */
import type { TFunction } from "i18next";
import { expect, test } from "vitest";
import type { Backend } from "#/api/backend-registry/backend.ts";
import {
  BACKEND_REQUEST_TIMEOUT_MESSAGE,
  CORS_OR_NETWORK_ERROR_MESSAGE,
} from "#/utils/errors/user-facing-error.ts";
import { getBackendStatusLabel } from "./get-backend-status-label.ts";

const local: Backend = { id: "1", name: "", host: "", apiKey: "", kind: "local" };
const cloud: Backend = { ...local, kind: "cloud", apiKey: "key" };
/**
 * A single space counts as no key, so the first row asks for one although isConnected is true.
 */
const keyless: Backend = { ...cloud, apiKey: " " };
/**
 * Has the same blank key, but signs in by cookie, so its row reads as connected.
 */
const cookie: Backend = { ...keyless, authMode: "cookie" };

// The columns are backend, isConnected, lastError and expected key. One network message gives
// three results: cloud with false points to cloud access, local with false to the URL or network,
// and local with null still says checking.
test.each<[Backend | undefined, boolean | null, string | null, string]>([
  [keyless, true, null, "BACKEND$STATUS_DISCONNECTED_ADD_API_KEY"],
  [cookie, true, null, "ONBOARDING$BACKEND_STATUS_CONNECTED"],
  [local, null, "Invalid API key", "BACKEND$STATUS_DISCONNECTED_CHECK_API_KEY"],
  [cloud, false, "Logged out", "BACKEND$LOGGED_OUT"],
  [
    cloud,
    false,
    "Cloud API key or network issue",
    "BACKEND$STATUS_DISCONNECTED_CHECK_CLOUD_ACCESS",
  ],
  [cloud, false, CORS_OR_NETWORK_ERROR_MESSAGE, "BACKEND$STATUS_DISCONNECTED_CHECK_CLOUD_ACCESS"],
  [local, false, CORS_OR_NETWORK_ERROR_MESSAGE, "BACKEND$STATUS_DISCONNECTED_CHECK_URL_OR_NETWORK"],
  [local, false, BACKEND_REQUEST_TIMEOUT_MESSAGE, "BACKEND$STATUS_DISCONNECTED_CHECK_TUNNEL"],
  [cloud, false, BACKEND_REQUEST_TIMEOUT_MESSAGE, "BACKEND$STATUS_DISCONNECTED_CHECK_TUNNEL"],
  [local, false, null, "ONBOARDING$BACKEND_STATUS_DISCONNECTED"],
  [local, null, CORS_OR_NETWORK_ERROR_MESSAGE, "ONBOARDING$BACKEND_STATUS_CHECKING"],
  [undefined, null, null, "ONBOARDING$BACKEND_STATUS_CHECKING"],
])("the label names what to mend (case %#)", (backend, isConnected, lastError, key) => {
  // Hands the key back as the text, so that no row depends on a translation.
  const t = ((name: string) => name) as TFunction;
  expect(getBackendStatusLabel(t, backend, { isConnected, lastError })).toBe(key);
});
