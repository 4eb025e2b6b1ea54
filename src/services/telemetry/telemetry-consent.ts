import { getLockedCloudAuthMode } from "#/api/backend-registry/page-config.ts";
import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import { isDoNotTrackEnabled } from "./telemetry-settings.ts";

/** "pending": the user has not been asked yet. */
export type TelemetryConsent = "pending" | "granted" | "denied";
export type TelemetryChoice = Exclude<TelemetryConsent, "pending">;

const TELEMETRY_CONSENT_KEY = "velquin-telemetry-consent";
const TELEMETRY_CONSENT_PENDING_CLOUD_SYNC_KEY = "velquin-telemetry-consent-pending-cloud-sync";
const TELEMETRY_CONSENT_PENDING_LOCAL_REVOCATION_KEY =
  "velquin-telemetry-consent-pending-local-revocation";
const TELEMETRY_CONSENT_CHANGE_EVENT = "velquin-telemetry-consent-change";

function readChoice(key: string): TelemetryChoice | null {
  const choice = readBrowserStorage("localStorage", key);
  return choice === "granted" || choice === "denied" ? choice : null;
}

export function getTelemetryConsent(): TelemetryConsent {
  if (typeof window === "undefined") return "pending";
  if (isDoNotTrackEnabled()) return "denied";
  // Whoever signs in to the cloud that serves the page has been asked there.
  if (getLockedCloudAuthMode() === "cookie") return "granted";
  return readChoice(TELEMETRY_CONSENT_KEY) ?? "pending";
}

export function isTelemetryEnabled(): boolean {
  return getTelemetryConsent() === "granted";
}

/** Null forgets the choice. */
export function storeTelemetryConsent(choice: TelemetryChoice | null): void {
  writeBrowserStorage("localStorage", TELEMETRY_CONSENT_KEY, choice);
}

/** Called after every change of what this module tells, also when another tab made it. */
export function subscribeToTelemetryConsent(listener: () => void): () => void {
  const events = [TELEMETRY_CONSENT_CHANGE_EVENT, "storage"];
  for (const event of events) window.addEventListener(event, listener);
  return () => {
    for (const event of events) window.removeEventListener(event, listener);
  };
}

export function notifyTelemetryConsentListeners(): void {
  window.dispatchEvent(new Event(TELEMETRY_CONSENT_CHANGE_EVENT));
}

/** A choice that the settings of the user's cloud don't hold yet. */
export function getPendingCloudTelemetryConsent(): TelemetryChoice | null {
  return readChoice(TELEMETRY_CONSENT_PENDING_CLOUD_SYNC_KEY);
}

export function markTelemetryConsentForCloudSync(choice: TelemetryChoice): void {
  writeBrowserStorage("localStorage", TELEMETRY_CONSENT_PENDING_CLOUD_SYNC_KEY, choice);
}

/** Given what the cloud now holds, a choice that was made meanwhile stays pending. */
export function clearPendingCloudTelemetryConsent(stored?: TelemetryChoice): void {
  if (stored && getPendingCloudTelemetryConsent() !== stored) return;
  writeBrowserStorage("localStorage", TELEMETRY_CONSENT_PENDING_CLOUD_SYNC_KEY, null);
}

/** The id of a user whose consent the automation backend still believes in. */
export function getPendingLocalTelemetryRevocationId(): string | null {
  return readBrowserStorage("localStorage", TELEMETRY_CONSENT_PENDING_LOCAL_REVOCATION_KEY) || null;
}

export function markPendingLocalTelemetryRevocation(distinctId: string | null): void {
  if (!distinctId) return;
  writeBrowserStorage("localStorage", TELEMETRY_CONSENT_PENDING_LOCAL_REVOCATION_KEY, distinctId);
}

export function clearPendingLocalTelemetryRevocation(distinctId: string): void {
  if (getPendingLocalTelemetryRevocationId() !== distinctId) return;
  writeBrowserStorage("localStorage", TELEMETRY_CONSENT_PENDING_LOCAL_REVOCATION_KEY, null);
}
