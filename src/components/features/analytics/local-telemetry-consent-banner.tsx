/*
 * Asks the user whether a backend may send analytics, in a modal without a way to close it
 * unanswered. The question is open while the backend is connected and its settings hold no answer
 * yet, and it appears after a short delay. Submitting saves the answer to the settings first, then
 * passes it to the telemetry service and last to onChoice.
 */
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { BrandButton } from "#/components/features/settings/brand-button.tsx";
import {
  BaseModalDescription,
  BaseModalTitle,
} from "#/components/shared/modals/confirmation-modals/base-modal.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { useSaveSettings } from "#/hooks/mutation/use-save-settings.ts";
import { useBackendsHealth } from "#/hooks/query/use-backends-health.ts";
import { useSettings } from "#/hooks/query/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { isSubstituteSettings } from "#/services/settings.ts";
import { setTelemetryConsent } from "#/services/telemetry/telemetry.ts";
import { cn } from "#/utils/utils.ts";

/** So that the page behind stands still before it is covered. */
const SHOW_DELAY_MS = 50;

/**
 * True once isWanted has held for the whole delay. If it turns false after 30 ms, the timer is
 * cleared and nothing was shown.
 */
function useIsShownAfterDelay(isWanted: boolean): boolean {
  const [hasWaited, setHasWaited] = useState(false);
  useEffect(() => {
    if (!isWanted) return;
    const timer = setTimeout(() => setHasWaited(true), SHOW_DELAY_MS);
    return () => {
      clearTimeout(timer);
      // Makes the next question wait anew instead of appearing at once.
      setHasWaited(false);
    };
  }, [isWanted]);
  // Checking isWanted here too hides the modal in the same render, before the effect has cleaned
  // up.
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
  const { t, ready } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: settings, isSuccess } = useSettings();
  const { mutateAsync: saveSettings, isPending } = useSaveSettings();
  // A backend without a health entry gives undefined, which counts as not connected below.
  const { isConnected } = useBackendsHealth([backend])[backend.id] ?? {};
  // An id and not a flag: after an answer for one backend, the question can still open for
  // another.
  const [answeredId, setAnsweredId] = useState<string | null>(null);

  // Null means not answered, while false is a refusal and closes the question. Substitute settings
  // do not count, as their null says nothing about the backend.
  const isQuestionOpen =
    isSuccess && !isSubstituteSettings(settings) && settings?.user_consents_to_analytics === null;
  const isShown = useIsShownAfterDelay(
    ready && isConnected === true && isQuestionOpen && answeredId !== backend.id,
  );
  // Has to come after the hooks, which React needs to run in the same order on every render.
  if (!isShown) return null;

  const submit = async (form: FormData) => {
    // A browser leaves an unticked checkbox out of the form data, so being present means consent.
    const isGranted = form.has("analytics");
    try {
      await saveSettings({ user_consents_to_analytics: isGranted });
    } catch {
      // The question stays open, and can be answered again.
      return;
    }
    // Closes the modal for this backend even if the settings at hand still say null.
    setAnsweredId(backend.id);
    await setTelemetryConsent(isGranted ? "granted" : "denied");
    onChoice?.(isGranted);
  };

  return (
    <ModalBackdrop elevated aria-label={t(I18nKey.TELEMETRY$CONSENT_TITLE)}>
      <form
        data-testid="telemetry-consent-form"
        onSubmit={(event) => {
          // Keeps the browser from submitting the form itself and loading the page anew.
          event.preventDefault();
          // The form data is read before anything is awaited, as currentTarget is only set while
          // the event is being handled.
          void submit(new FormData(event.currentTarget));
        }}
      >
        <ModalBody className={cn(MODAL_MAX_WIDTH_VIEWPORT, "border-border items-stretch border")}>
          <BaseModalTitle title={t(I18nKey.TELEMETRY$CONSENT_TITLE)} />
          <BaseModalDescription>{t(I18nKey.TELEMETRY$CONSENT_DESCRIPTION)}</BaseModalDescription>
          <p className="text-muted text-xs wrap-anywhere">
            {t(I18nKey.TELEMETRY$BACKEND_SCOPE, { name: backend.name, host: backend.host })}
          </p>
          <label className="flex items-center gap-2 text-sm">
            <input type="checkbox" name="analytics" defaultChecked />
            {t(I18nKey.TELEMETRY$SEND_ANONYMOUS_DATA)}
          </label>
          <BrandButton
            testId="confirm-telemetry-preferences"
            type="submit"
            variant="primary"
            isDisabled={isPending}
            className="w-full"
          >
            {t(I18nKey.TELEMETRY$CONFIRM_PREFERENCES)}
          </BrandButton>
        </ModalBody>
      </form>
    </ModalBackdrop>
  );
}
