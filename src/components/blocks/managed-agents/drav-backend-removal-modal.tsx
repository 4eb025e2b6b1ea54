/*
 * Lets the user choose what becomes of a hosted session when its backend is removed: keep both,
 * remove just the backend, or stop the session as well. Stopping destroys the session first and
 * calls onRemove only once that has succeeded; a failure is shown in the dialog, which stays open
 * for another try. Without a bridge the stop button is left out and the other two choices remain.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { destroyDravSession } from "#/api/drav/destroy-session.ts";
import { getDravErrorMessage } from "#/api/drav/drav-error-message.ts";
import { getDravBridge } from "#/api/drav/get-drav-bridge.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { useDravSession } from "#/hooks/drav/use-drav-session.ts";
import { DRAV_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { Spinner } from "./spinner.tsx";

type DravBackendRemovalModalProps = {
  /** Of the backend. */
  name: string;
  sessionId: string;
  /**
   * Called for a removal alone and after a successful stop. The dialog doesn't close itself then;
   * that is up to the caller.
   */
  onRemove: () => void;
  onCancel: () => void;
};

/** Asks before a hosted session is taken off the list, where it would go on and cost money. */
export function DravBackendRemovalModal({
  name,
  sessionId,
  onRemove,
  onCancel,
}: DravBackendRemovalModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const queryClient = useQueryClient();
  // There is nothing left to stop in this case, so the plain confirmation is shown, with a note,
  // and the stop button is disabled.
  const isGone = useDravSession(sessionId).trouble === "gone";
  // Locks the buttons and the closing of the dialog while the session is being destroyed. It stays
  // true after a success, so nothing can be pressed again before the caller takes the dialog away.
  const [isStopping, setIsStopping] = useState(false);
  const [error, setError] = useState<string | null>(null);

  async function stopAndRemove() {
    setIsStopping(true);
    setError(null);
    try {
      await destroyDravSession(sessionId);
    } catch (failure) {
      // Not every failure has a message of its own; the general text keeps the alert from staying
      // away.
      setError(getDravErrorMessage(failure) ?? t(I18nKey.DO_AGENTS$SESSION_ACTION_FAILED));
      // Returning here is what keeps the backend on the list after a failed stop, as onRemove
      // comes next. It also unlocks the buttons.
      return setIsStopping(false);
    }
    onRemove();
    // The cached queries may still hold the destroyed session, so they are marked stale. Not
    // awaited, since the removal is already done and doesn't depend on it.
    void queryClient.invalidateQueries({ queryKey: DRAV_QUERY_KEYS.all });
  }

  return (
    <ModalBackdrop
      aria-label={t(I18nKey.BACKEND$REMOVE)}
      onClose={isStopping ? undefined : onCancel}
    >
      <ModalBody
        testID="drav-backend-removal"
        className={cn(MODAL_MAX_WIDTH_VIEWPORT, "items-stretch")}
      >
        <p className="text-sm wrap-break-word">
          {t(
            isGone ? I18nKey.BACKEND$REMOVE_CONFIRMATION : I18nKey.BACKEND$REMOVE_DRAV_CONFIRMATION,
            { name },
          )}
        </p>
        {isGone && <p className="text-muted text-sm">{t(I18nKey.DO_AGENTS$ERROR_SESSION_GONE)}</p>}
        {error && <ErrorAlert>{error}</ErrorAlert>}
        <div className="flex flex-wrap justify-end gap-2">
          <BrandButton type="button" variant="secondary" isDisabled={isStopping} onClick={onCancel}>
            {t(I18nKey.BUTTON$CANCEL)}
          </BrandButton>
          <BrandButton type="button" variant="secondary" isDisabled={isStopping} onClick={onRemove}>
            {t(isGone ? I18nKey.BACKEND$REMOVE : I18nKey.BACKEND$DISCONNECT_ONLY)}
          </BrandButton>
          {getDravBridge() && (
            <BrandButton
              type="button"
              variant="danger"
              isDisabled={isStopping || isGone}
              aria-busy={isStopping}
              startContent={isStopping && <Spinner />}
              onClick={() => void stopAndRemove()}
            >
              {t(I18nKey.DO_AGENTS$STOP)}
            </BrandButton>
          )}
        </div>
      </ModalBody>
    </ModalBackdrop>
  );
}
