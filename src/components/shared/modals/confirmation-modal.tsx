/*
 * Asks a question over a backdrop, with room for further content between the text and the two
 * buttons. The caller decides when it is shown: neither button closes it, they only call back.
 * While the action runs, both buttons, the backdrop's close handler and Escape are all switched
 * off together, so that it can't be cancelled halfway.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { ModalBackdrop } from "./modal-backdrop.tsx";

type ConfirmationModalProps = {
  text: string;
  children?: ReactNode;
  /** For example until a box in the dialog is ticked. */
  confirmDisabled?: boolean;
  onConfirm: () => void;
  onCancel: () => void;
  /**
   * Falls back to the translated "confirm" when left out.
   */
  confirmText?: string;
  /**
   * Changes only the look of the confirm button, not what it does or where the focus begins.
   */
  isDestructive?: boolean;
  /** The action runs: the dialog stays until the caller takes it away. */
  isConfirming?: boolean;
};

export function ConfirmationModal({
  text,
  children,
  confirmDisabled = false,
  onConfirm,
  onCancel,
  confirmText,
  isDestructive = false,
  isConfirming = false,
}: ConfirmationModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The question is also the accessible name of the dialog. Without a close handler the backdrop
  // has nothing to call, and Escape is turned off separately.
  return (
    <ModalBackdrop
      aria-label={text}
      onClose={isConfirming ? undefined : onCancel}
      closeOnEscape={!isConfirming}
    >
      <div
        data-testid="confirmation-modal"
        className="border-border bg-base-secondary flex max-w-md flex-col gap-4 rounded-xl border p-4"
      >
        <p className="wrap-break-word">{text}</p>
        {children}
        <div className="flex w-full justify-end gap-2">
          <BrandButton
            testId="cancel-button"
            type="button"
            variant="secondary"
            isDisabled={isConfirming}
            onClick={onCancel}
          >
            {t(I18nKey.BUTTON$CANCEL)}
          </BrandButton>
          <BrandButton
            testId="confirm-button"
            type="button"
            variant={isDestructive ? "danger" : "primary"}
            isDisabled={isConfirming || confirmDisabled}
            onClick={onConfirm}
          >
            {confirmText ?? t(I18nKey.BUTTON$CONFIRM)}
          </BrandButton>
        </div>
      </div>
    </ModalBackdrop>
  );
}
