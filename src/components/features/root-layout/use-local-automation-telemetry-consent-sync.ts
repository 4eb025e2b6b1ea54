import { useEffect } from "react";
import { AutomationBackendService } from "#/api/automation-service/automation-backend-service.ts";
import { isNoBackend } from "#/api/backend-registry/backend.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useTelemetryConsent } from "#/hooks/use-telemetry-consent.ts";
import {
  getPendingLocalTelemetryRevocationId,
  type TelemetryChoice,
} from "#/services/telemetry/telemetry-consent.ts";
import { runInTurn } from "#/utils/data/run-in-turn.ts";

const TELEMETRY_CONSENT_SYNC_BASE_DELAY_MS = 1000;
const TELEMETRY_CONSENT_SYNC_MAX_DELAY_MS = 30_000;

/** Goes on until the automation backend has heard it, or something else is to be said. */
async function reportConsent(choice: TelemetryChoice, superseded: AbortSignal): Promise<void> {
  const report = async () => {
    if (!superseded.aborted) await AutomationBackendService.syncTelemetryConsent(choice);
  };
  for (let failures = 0; !superseded.aborted; failures++) {
    try {
      // An earlier choice that arrives late must not be taken for the latest.
      return await runInTurn("telemetry-consent", report);
    } catch {
      const delay = TELEMETRY_CONSENT_SYNC_BASE_DELAY_MS * 2 ** failures;
      await new Promise((resolve) =>
        setTimeout(resolve, Math.min(delay, TELEMETRY_CONSENT_SYNC_MAX_DELAY_MS)),
      );
    }
  }
}

/** Keeps the local automation backend in step with what the user allows. */
export function useLocalAutomationTelemetryConsentSync(): void {
  const { backend } = useActiveBackend();
  const { id, connectionRevision } = backend;
  const hasBackend = !isNoBackend(backend);
  const consent = useTelemetryConsent();
  // Whoever has been forgotten no longer agrees either.
  const revokedId = consent === "pending" ? getPendingLocalTelemetryRevocationId() : null;
  const choice = consent === "pending" ? revokedId && "denied" : consent;

  useEffect(() => {
    if (!hasBackend || !choice) return;
    const change = new AbortController();
    void reportConsent(choice, change.signal);
    return () => change.abort();
  }, [id, hasBackend, connectionRevision, choice, revokedId]);
}
