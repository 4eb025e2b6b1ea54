import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import {
  getPostHogForConsentedCapture,
  revokeClientConsent,
  setTelemetryIdentity,
  updateClientConsent,
} from "./analytics-client.ts";
import {
  type EventProperties,
  setTelemetryBackendContext,
  setTelemetryCloudContext,
  setTelemetryWebsiteAttribution,
} from "./event-properties.ts";
import {
  clearPendingCloudTelemetryConsent,
  getPendingLocalTelemetryRevocationId,
  getTelemetryConsent,
  isTelemetryEnabled,
  markPendingLocalTelemetryRevocation,
  markTelemetryConsentForCloudSync,
  notifyTelemetryConsentListeners,
  storeTelemetryConsent,
  type TelemetryChoice,
} from "./telemetry-consent.ts";
import {
  changeTelemetrySettings,
  isTelemetryHardDisabled,
  type TelemetryConfig,
} from "./telemetry-settings.ts";

const TELEMETRY_FIRST_USE_KEY = "velquin-telemetry-first-use";
const TELEMETRY_SESSION_KEY = "velquin-telemetry-session";

/** Sends a product event if the user has agreed. Never fails. */
export async function trackEvent(name: string, properties: EventProperties = {}): Promise<void> {
  const posthog = await getPostHogForConsentedCapture();
  posthog?.capture(name, properties);
}

/** Once for each session of the browser; as soon as the user agrees, if that comes later. */
export async function trackTavrelNewSession(): Promise<void> {
  const posthog = await getPostHogForConsentedCapture();
  if (!posthog || readBrowserStorage("sessionStorage", TELEMETRY_SESSION_KEY)) return;
  const isFirstUse = !readBrowserStorage("localStorage", TELEMETRY_FIRST_USE_KEY);
  posthog.capture("tavrel_new_session", { is_first_use: isFirstUse });
  writeBrowserStorage("localStorage", TELEMETRY_FIRST_USE_KEY, "1");
  writeBrowserStorage("sessionStorage", TELEMETRY_SESSION_KEY, "1");
}

/** Null without the user's consent. */
export async function getTelemetryDistinctId(): Promise<string | null> {
  const posthog = await getPostHogForConsentedCapture();
  return posthog?.get_distinct_id() ?? null;
}

/** The id that a change of consent is about: after a withdrawal, the one that it was granted for. */
export async function getTelemetryDistinctIdForConsentSync(): Promise<string | null> {
  return isTelemetryEnabled() ? getTelemetryDistinctId() : getPendingLocalTelemetryRevocationId();
}

/** What the user chose holds at once; the rest follows, and tells nobody when it fails. */
export async function setTelemetryConsent(
  choice: TelemetryChoice,
  { syncToCloud = true } = {},
): Promise<void> {
  const isUnchanged = choice === getTelemetryConsent();
  storeTelemetryConsent(choice);
  if (!isUnchanged && !isTelemetryHardDisabled()) {
    if (choice === "granted") await getPostHogForConsentedCapture();
    else markPendingLocalTelemetryRevocation(await revokeClientConsent());
  }
  if (syncToCloud) markTelemetryConsentForCloudSync(choice);
  notifyTelemetryConsentListeners();
}

/** False switches telemetry off for as long as it is so. */
export function configureTelemetry(config: TelemetryConfig | false): void {
  const wasSwitchedOff = changeTelemetrySettings(config);
  if (wasSwitchedOff === (config === false)) return;
  updateClientConsent();
  notifyTelemetryConsentListeners();
}

/** The marks of the hand-over from the website, and what the client keeps under its name. */
const STORED_PREFIXES = ["posthog_bootstrap", "ph_agent-tavrel", "agent-tavrel-consent"];

function removeStoredTelemetry(area: "localStorage" | "sessionStorage"): void {
  try {
    const keys = Object.keys(window[area]);
    const isTelemetry = (key: string) => STORED_PREFIXES.some((prefix) => key.startsWith(prefix));
    for (const key of keys.filter(isTelemetry)) window[area].removeItem(key);
  } catch {
    // A browser that denies its storage has kept nothing.
  }
}

/** Forgets the user's choice and who they are, so that they are asked again. */
export async function clearTelemetryData(): Promise<void> {
  storeTelemetryConsent(null);
  clearPendingCloudTelemetryConsent();
  writeBrowserStorage("localStorage", TELEMETRY_FIRST_USE_KEY, null);
  writeBrowserStorage("sessionStorage", TELEMETRY_SESSION_KEY, null);
  removeStoredTelemetry("localStorage");
  removeStoredTelemetry("sessionStorage");

  setTelemetryBackendContext({});
  setTelemetryCloudContext(null);
  setTelemetryWebsiteAttribution();
  setTelemetryIdentity(null);
  markPendingLocalTelemetryRevocation(await revokeClientConsent({ forgetsDevice: true }));
  notifyTelemetryConsentListeners();
}
