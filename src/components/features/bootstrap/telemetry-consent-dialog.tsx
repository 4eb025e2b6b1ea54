/*
 * Asks in a modal whether analytics may be sent, names the backend that the answer is for, and
 * passes the answer on once it has been saved. The checkbox keeps its own state and is read from
 * the form on submit. From there the answer goes through the settings mutation to `onSaved`, which
 * a failed save doesn't reach.
 */
import { useTranslation } from "react-i18next";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import {
  BaseModalDescription,
  BaseModalTitle,
} from "#/components/shared/modals/confirmation-modals/base-modal.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { useSaveSettings } from "#/hooks/settings/use-save-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getTelemetryConsent } from "#/services/telemetry/telemetry-consent.ts";
import { cn } from "#/utils/cn.ts";

type TelemetryConsentDialogProps = {
  /**
   * Only its name and host are read here, for the line under the description. The save itself
   * isn't given a backend.
   */
  backend: Backend;
  /** The backend has kept the answer. */
  onSaved: (isGranted: boolean) => Promise<void>;
};

export default function TelemetryConsentDialog({ backend, onSaved }: TelemetryConsentDialogProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { mutateAsync: saveSettings, isPending } = useSaveSettings();

  const submit = async (form: FormData) => {
    // A checkbox is part of the form data only while it is ticked, so its presence is the answer:
    // ticked gives true, unticked gives false.
    const isGranted = form.has("analytics");
    try {
      await saveSettings({ user_consents_to_analytics: isGranted });
    } catch {
      // The question stays open, and can be answered again.
      return;
    }
    // Stands outside the `try`, so that a failure in here isn't taken for a failed save.
    await onSaved(isGranted);
  };

  return (
    <ModalBackdrop elevated aria-label={t(I18nKey.TELEMETRY$CONSENT_TITLE)}>
      <form
        data-testid="telemetry-consent-form"
        onSubmit={(event) => {
          // Otherwise the browser would send the form itself and load the page anew.
          event.preventDefault();
          // The form is read before anything is awaited, because `currentTarget` is only set while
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
            <input
              type="checkbox"
              name="analytics"
              // Who has refused on another backend shouldn't have to do so again.
              defaultChecked={getTelemetryConsent() !== "denied"}
            />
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
