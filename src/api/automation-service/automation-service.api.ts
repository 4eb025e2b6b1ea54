import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import {
  clearPendingLocalTelemetryRevocation,
  getTelemetryConsent,
} from "#/services/telemetry/telemetry-consent.ts";
import { getTelemetryDistinctIdForConsentSync } from "#/services/telemetry/telemetry.ts";
import { requestAutomation } from "./request-automation.ts";

const SHORT_TIMEOUT_SECONDS = 5;

function normalizeAutomationSdkVersion(version: unknown): string | null {
  const text = typeof version === "string" ? version.trim() : "";
  return text === "" || text.toLowerCase() === "unknown" ? null : text;
}

export class AutomationService {
  /** Null when the backend does not tell. */
  static async getSdkVersion(active = getActiveBackend()): Promise<string | null> {
    const answer = await requestAutomation(active, {
      method: "GET",
      path: "/sdk-version",
      timeoutSeconds: SHORT_TIMEOUT_SECONDS,
    }).catch(() => null);
    if (typeof answer === "string") return normalizeAutomationSdkVersion(answer);
    const { sdk_version, version } = Object(answer) as Record<string, unknown>;
    return normalizeAutomationSdkVersion(sdk_version) ?? normalizeAutomationSdkVersion(version);
  }

  /** A local automation backend sends events of its own, for which it needs the user's consent. */
  static async syncTelemetryConsent(consent = getTelemetryConsent()): Promise<void> {
    const active = getActiveBackend();
    if (active.backend.kind !== "local") return;
    const distinctId = await getTelemetryDistinctIdForConsentSync();
    await requestAutomation(active, {
      method: "POST",
      path: "/v1/telemetry/consent",
      body: { consent_granted: consent === "granted", frontend_distinct_id: distinctId },
      timeoutSeconds: SHORT_TIMEOUT_SECONDS,
    });
    if (consent !== "granted" && distinctId) clearPendingLocalTelemetryRevocation(distinctId);
  }
}
