/*
 * The two lines that can stand under a message being sent: one for the time it is under way, one
 * for when sending has failed. Neither keeps state; the caller's label and handlers decide what is
 * shown.
 */
import { useTranslation } from "react-i18next";
import { BusySign } from "../steps/busy-sign.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { TextShimmer } from "#/components/shared/text-shimmer.tsx";

/** Says under a message that it is on its way. */
export function SendingStatus({ label }: { label?: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // A label is shown beside a busy sign. Without one, or with an empty one, the general text
  // shimmers instead.
  return (
    <div role="status" className="text-muted flex items-center gap-1.5 text-xs">
      {label ? (
        <>
          <BusySign />
          {label}
        </>
      ) : (
        <TextShimmer duration={1}>{t(I18nKey.CHAT_INTERFACE$MESSAGE_SENDING)}</TextShimmer>
      )}
    </div>
  );
}

/** Says under a message that it was not sent. */
export function SendFailure({
  onRetry,
  onDismiss,
}: {
  /**
   * Each handler is optional, and its button is drawn only when it is given.
   */
  onRetry?: () => void;
  onDismiss?: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The order here is the order on the screen. The labels also serve as React keys, so they must
  // differ.
  const actions = [
    { label: I18nKey.CHAT_INTERFACE$MESSAGE_RETRY, onClick: onRetry },
    { label: I18nKey.CHAT_INTERFACE$MESSAGE_DISMISS, onClick: onDismiss },
  ];
  return (
    <div role="alert" className="text-danger flex gap-3 text-xs">
      {t(I18nKey.CHAT_INTERFACE$MESSAGE_SEND_FAILED)}
      {actions.map(
        ({ label, onClick }) =>
          onClick && (
            <button
              key={label}
              type="button"
              onClick={onClick}
              className="text-foreground cursor-pointer font-medium hover:underline"
            >
              {t(label)}
            </button>
          ),
      )}
    </div>
  );
}
