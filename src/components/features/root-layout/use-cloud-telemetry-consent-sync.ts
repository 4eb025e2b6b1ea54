/*
 * One effect compares the browser's pending choice with the consent in the settings and picks a
 * direction. With nothing pending, the settings' value goes to the browser; with a differing
 * choice pending, a cloud gets it saved. When the settings have caught up, the pending mark is
 * cleared, which opens the first direction again.
 */
import { useEffect, useRef, useSyncExternalStore } from "react";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useSaveSettings } from "#/hooks/settings/use-save-settings.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { isSubstituteSettings } from "#/api/settings/settings.ts";
import {
  clearPendingCloudTelemetryConsent,
  getPendingCloudTelemetryConsent,
  subscribeToTelemetryConsent,
} from "#/services/telemetry/telemetry-consent.ts";
import { setTelemetryConsent } from "#/services/telemetry/telemetry.ts";

/**
 * Keeps the browser and the settings of the active backend in step. What the user chose in the browser
 * goes to their cloud first; afterwards the settings decide.
 */
export function useCloudTelemetryConsentSync(): void {
  const { id, kind } = useActiveBackend().backend;
  const { data: settings } = useSettings();
  const { mutate: saveSettings, isPending: isSaving } = useSaveSettings("personal", { retry: 2 });
  const pending = useSyncExternalStore(
    subscribeToTelemetryConsent,
    getPendingCloudTelemetryConsent,
    () => null,
  );
  // The backend and choice last sent, such as `cloud-1:granted`. A ref, since remembering it must
  // not cause a render.
  const lastRequest = useRef<string | null>(null);

  // Substitute settings don't say what the backend has stored, so nothing is decided by them.
  const isKnown = settings !== undefined && !isSubstituteSettings(settings);
  const isAgreed = settings?.user_consents_to_analytics ?? null;

  useEffect(() => {
    if (!isKnown) return;
    const stored = isAgreed === null ? null : isAgreed ? "granted" : "denied";
    if (!pending) {
      // Without `syncToCloud: false`, a value just read from the settings would be treated like a
      // choice to send back.
      if (stored) void setTelemetryConsent(stored, { syncToCloud: false });
      return;
    }
    // Forgetting the request allows the same choice to be sent again later, after another one in
    // between.
    if (stored === pending) {
      lastRequest.current = null;
      if (kind === "cloud") clearPendingCloudTelemetryConsent(pending);
      return;
    }
    const request = `${id}:${pending}`;
    // When a save fails, `isSaving` turns false and the effect runs again. The remembered request
    // stops it there; otherwise it would save over and over.
    if (kind !== "cloud" || isSaving || lastRequest.current === request) return;
    lastRequest.current = request;
    saveSettings({ user_consents_to_analytics: pending === "granted" });
  }, [id, kind, isKnown, isAgreed, pending, isSaving, saveSettings]);
}
