/*
 * Asks the user to confirm a deletion inside a ModalBackdrop and reports the answer through two
 * callbacks. It keeps no state of its own: whether it is shown, whether the deletion runs and
 * which error appears come from the props, so the caller has to set isOpen to false to make it go.
 * The cross, the cancel button and the backdrop lead to onCancel; only the delete button leads to
 * onConfirm.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgXMark } from "#/icons/x-mark.tsx";
import { modalTitleLgClassName } from "#/utils/classes/modal-classes.ts";
import { cn } from "#/utils/cn.ts";
import { ModalBackdrop } from "./modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, modalWidthClassName } from "./modal-body.tsx";

type DeleteConfirmationModalProps = {
  /**
   * Goes only into the default message, so it isn't shown once message is given.
   */
  automationName: string;
  isOpen: boolean;
  onConfirm: () => void;
  /**
   * Can also be called while isConfirming is true, so the caller must cope with a deletion that
   * still runs.
   */
  onCancel: () => void;
  title?: string;
  message?: ReactNode;
  confirmLabel?: string;
  confirmTestId?: string;
  /** The deletion runs. It can't be confirmed twice, but the dialog can still be left. */
  isConfirming?: boolean;
  error?: ReactNode;
};

export function DeleteConfirmationModal({
  automationName,
  isOpen,
  onConfirm,
  onCancel,
  title,
  message,
  confirmLabel,
  confirmTestId,
  isConfirming = false,
  error,
}: DeleteConfirmationModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Has to stay below the hook: React needs the same hooks on each render, whether open or not.
  if (!isOpen) return null;
  // Serves as the visible heading and as the dialog's label. An empty title stays empty, since ??
  // replaces only null and undefined.
  const heading = title ?? t(I18nKey.AUTOMATIONS$DELETE_CONFIRM_TITLE);
  return (
    <ModalBackdrop onClose={onCancel} aria-label={heading}>
      <div
        className={cn(
          "border-border bg-surface relative rounded-xl border p-6",
          modalWidthClassName("sm"),
          MODAL_MAX_WIDTH_VIEWPORT,
        )}
      >
        <button
          type="button"
          aria-label={t(I18nKey.BUTTON$CLOSE)}
          onClick={onCancel}
          className="text-muted hover:text-foreground absolute end-4 top-4"
        >
          <SvgXMark className="size-5" aria-hidden />
        </button>
        <h2 className={cn(modalTitleLgClassName, "pe-5")}>{heading}</h2>
        <p className="text-muted mt-2 text-sm wrap-break-word">
          {message ?? t(I18nKey.AUTOMATIONS$DELETE_CONFIRM_MESSAGE, { name: automationName })}
        </p>
        {error && (
          <p role="alert" className="text-status-error mt-3 text-sm">
            {error}
          </p>
        )}
        <div className="mt-6 flex justify-end gap-3">
          <button
            type="button"
            // The safe choice is the first one at hand.
            autoFocus
            onClick={onCancel}
            className="border-border hover:bg-surface-raised rounded-lg border px-4 py-2 text-sm"
          >
            {t(I18nKey.AUTOMATIONS$CANCEL)}
          </button>
          <button
            type="button"
            data-testid={confirmTestId}
            disabled={isConfirming}
            onClick={onConfirm}
            className="bg-danger hover:bg-danger/80 rounded-lg px-4 py-2 text-sm text-white disabled:cursor-not-allowed disabled:opacity-60"
          >
            {confirmLabel ?? t(I18nKey.AUTOMATIONS$DELETE)}
          </button>
        </div>
      </div>
    </ModalBackdrop>
  );
}
