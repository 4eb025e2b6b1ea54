/*
 * Asks a question in a settings dialog with a cancel and a confirm button in its footer. It is
 * open for as long as it is mounted and keeps no state of its own, so the caller must take it away
 * after either answer. While the action is pending, both buttons are disabled and requests to
 * close are ignored.
 */
import { type ReactNode, useRef } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SettingsDialog } from "./settings-dialog.tsx";

type ConfirmDialogProps = {
  testId: string;
  title: string;
  confirmLabel: string;
  confirmVariant?: "primary" | "danger";
  onConfirm: () => void;
  onCancel: () => void;
  /**
   * Blocks the confirm button alone; the user can still cancel.
   */
  isConfirmDisabled?: boolean;
  /** The action runs, and the dialog stays until it is done. */
  isPending?: boolean;
  /** The question, and what the user should know before. */
  children: ReactNode;
};

/** Asks before something happens. The keyboard begins on the harmless answer. */
export function ConfirmDialog({
  testId,
  title,
  confirmLabel,
  confirmVariant = "primary",
  onConfirm,
  onCancel,
  isConfirmDisabled = false,
  isPending = false,
  children,
}: ConfirmDialogProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Shared by the dialog, which puts the first focus there, and the cancel button: an Enter
  // pressed too early then cancels instead of confirming.
  const cancelRef = useRef<HTMLButtonElement>(null);
  return (
    <SettingsDialog
      isOpen
      testId={testId}
      title={title}
      width="sm"
      onClose={() => {
        // The dialog can ask to close by other ways than the cancel button, which is disabled by
        // then, so a running action needs this check as well.
        if (!isPending) onCancel();
      }}
      initialFocusRef={cancelRef}
      footer={
        <>
          <BrandButton
            ref={cancelRef}
            type="button"
            variant="secondary"
            isDisabled={isPending}
            onClick={onCancel}
          >
            {t(I18nKey.BUTTON$CANCEL)}
          </BrandButton>
          <BrandButton
            testId={`${testId}-confirm`}
            type="button"
            variant={confirmVariant}
            isDisabled={isConfirmDisabled || isPending}
            aria-busy={isPending}
            onClick={onConfirm}
            startContent={isPending && <LoadingSpinner size="small" />}
          >
            {confirmLabel}
          </BrandButton>
        </>
      }
    >
      <div className="text-modal-description flex flex-col gap-3 text-sm wrap-anywhere">
        {children}
      </div>
    </SettingsDialog>
  );
}
