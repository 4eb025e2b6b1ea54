/*
 * Asks for consent to telemetry in a dialog over the page, once the texts are loaded and the
 * backend is known to be connected. The answer goes from the dialog to finish, which hides the
 * question, saves the choice and then tells the caller.
 */
import { lazy, Suspense, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { useBackendsHealth } from "#/hooks/backends/use-backends-health.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { setTelemetryConsent } from "#/services/telemetry/telemetry.ts";
import { useIsTelemetryQuestionOpen } from "./use-is-telemetry-question-open.ts";

// Every page watches for the question, but hardly any has to ask it.
const TelemetryConsentDialog = lazy(() => import("./telemetry-consent-dialog.tsx"));

/** So that the page behind stands still before it is covered. */
const SHOW_DELAY_MS = 50;

function useIsShownAfterDelay(isWanted: boolean): boolean {
  const [hasWaited, setHasWaited] = useState(false);
  useEffect(() => {
    if (!isWanted) return;
    const timer = setTimeout(() => setHasWaited(true), SHOW_DELAY_MS);
    return () => {
      // Without the reset, a question wanted a second time would appear at once instead of after
      // another 50 ms.
      clearTimeout(timer);
      setHasWaited(false);
    };
  }, [isWanted]);
  // The reset comes only after a render, so isWanted is tested here too and hides the question in
  // the same render.
  return isWanted && hasWaited;
}

type LocalTelemetryConsentBannerProps = {
  backend: Backend;
  onChoice?: (isGranted: boolean) => void;
};

/** Asks once for each backend, and cannot be put off. */
export function LocalTelemetryConsentBanner({
  backend,
  onChoice,
}: LocalTelemetryConsentBannerProps) {
  const { ready } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const isQuestionOpen = useIsTelemetryQuestionOpen();
  const { isConnected } = useBackendsHealth(isQuestionOpen ? [backend] : [])[backend.id] ?? {};
  const [answeredId, setAnsweredId] = useState<string | null>(null);
  const isShown = useIsShownAfterDelay(ready && isConnected === true && answeredId !== backend.id);
  if (!isShown) return null;

  async function finish(isGranted: boolean) {
    // Set before the await, so the dialog goes without waiting for the save. Keeping the id
    // instead of a flag lets another backend still ask.
    setAnsweredId(backend.id);
    await setTelemetryConsent(isGranted ? "granted" : "denied");
    onChoice?.(isGranted);
  }

  return (
    <Suspense>
      <TelemetryConsentDialog backend={backend} onSaved={finish} />
    </Suspense>
  );
}
