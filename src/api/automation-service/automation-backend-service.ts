/*
 * Asks the active automation backend which versions it runs and tells it what the user has decided
 * about telemetry. A failed version request ends as null, so callers need no error handling for
 * it, whereas a failed consent request rejects. The two version calls are linked: the fuller one
 * falls back to the plain one when its path is answered with 404.
 */
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import {
  clearPendingLocalTelemetryRevocation,
  getTelemetryConsent,
} from "#/services/telemetry/telemetry-consent.ts";
import { getTelemetryDistinctIdForConsentSync } from "#/services/telemetry/telemetry.ts";
import { normalizeVersionText } from "#/utils/data/normalize-version-text.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";
import { requestAutomation } from "./request-automation.ts";

const SHORT_TIMEOUT_SECONDS = 5;

export type AutomationVersions = { packageVersion: string | null; sdkVersion: string | null };

/** What every page asks of the program that runs automations, and tells it. */
export class AutomationBackendService {
  /** Null when the backend does not tell. */
  static async getSdkVersion(active = getActiveBackend()): Promise<string | null> {
    // A failed request is treated like an empty answer.
    const answer = await requestAutomation(active, {
      method: "GET",
      path: "/sdk-version",
      timeoutSeconds: SHORT_TIMEOUT_SECONDS,
    }).catch(() => null);
    // The answer may be the bare version text or an object. In an object, sdk_version wins over
    // version.
    if (typeof answer === "string") return normalizeVersionText(answer);
    // Object(null) is an empty object, so after a failed request both fields are undefined and the
    // destructuring does not throw.
    const { sdk_version, version } = Object(answer) as Record<string, unknown>;
    return normalizeVersionText(sdk_version) ?? normalizeVersionText(version);
  }

  /** Null when the backend tells none. */
  static async getVersionInfo(active = getActiveBackend()): Promise<AutomationVersions | null> {
    let versions: AutomationVersions;
    try {
      const answer = await requestAutomation(active, {
        method: "GET",
        path: "/server_info",
        timeoutSeconds: SHORT_TIMEOUT_SECONDS,
      });
      const { package_version, sdk_version } = Object(answer) as Record<string, unknown>;
      versions = {
        packageVersion: normalizeVersionText(package_version),
        sdkVersion: normalizeVersionText(sdk_version),
      };
    } catch (error) {
      // Older backends tell only the one.
      if (getHttpStatus(error) !== 404) return null;
      // The same backend is passed on, so a switch between the two requests can't mix versions of
      // two backends.
      versions = {
        packageVersion: null,
        sdkVersion: await AutomationBackendService.getSdkVersion(active),
      };
    }
    // One known version is enough: with a 404 and an SDK version "1.2.0", the result has a null
    // packageVersion and that text.
    return versions.packageVersion || versions.sdkVersion ? versions : null;
  }

  /** A local automation backend sends events of its own, for which it needs the user's consent. */
  static async syncTelemetryConsent(consent = getTelemetryConsent()): Promise<void> {
    // Read before the first await, so the backend that is checked is also the one that gets the
    // request.
    const active = getActiveBackend();
    if (active.backend.kind !== "local" || !offers(active.backend, "automations")) return;
    const distinctId = await getTelemetryDistinctIdForConsentSync();
    await requestAutomation(active, {
      method: "POST",
      path: "/v1/telemetry/consent",
      body: { consent_granted: consent === "granted", frontend_distinct_id: distinctId },
      timeoutSeconds: SHORT_TIMEOUT_SECONDS,
    });
    // Reached after the request has succeeded. If it fails, the pending revocation is not cleared.
    if (consent !== "granted" && distinctId) clearPendingLocalTelemetryRevocation(distinctId);
  }
}
