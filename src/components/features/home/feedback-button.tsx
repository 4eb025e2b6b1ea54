/*
 * Offers a button that opens the feedback dialog, as long as feedback is available. The dialog is
 * mounted beside the button even while closed, which is what lets it keep an unsent text between
 * two openings.
 */
import { MessageSquare } from "lucide-react";
import { useState, useSyncExternalStore } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { isFeedbackAvailable } from "#/services/telemetry/feedback.ts";
import { subscribeToTelemetryConsent } from "#/services/telemetry/telemetry-consent.ts";
import { formControlMutedPillClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { FeedbackDialog } from "./feedback-dialog.tsx";

/** Shows only where feedback can be sent. */
export function FeedbackButton() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isOpen, setIsOpen] = useState(false);
  // Availability is read anew whenever the telemetry consent changes, so the button comes and goes
  // without a reload. When it goes, the dialog is unmounted too, along with its text.
  const isAvailable = useSyncExternalStore(subscribeToTelemetryConsent, isFeedbackAvailable);
  if (!isAvailable) return null;
  return (
    <>
      <button
        type="button"
        aria-haspopup="dialog"
        onClick={() => setIsOpen(true)}
        className={cn(formControlMutedPillClassName, "py-0.5")}
      >
        <MessageSquare size={16} aria-hidden />
        {t(I18nKey.FEEDBACK$TITLE)}
      </button>
      <FeedbackDialog isOpen={isOpen} onClose={() => setIsOpen(false)} />
    </>
  );
}
