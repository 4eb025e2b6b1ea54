import { type ReactNode, useRef } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { BaseModalTitle } from "#/components/shared/modals/confirmation-modals/base-modal.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import { useIsAnswerable } from "#/hooks/page/use-is-answerable.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

type LaunchDialogProps = {
  title: string;
  message: string;
  /** What else the link brings, and what the user has to agree to. */
  children?: ReactNode;
  /** What the answer does. */
  startLabel?: string;
  isDisabled?: boolean;
  isBusy: boolean;
  onStart: () => void;
  onClose: () => void;
  testId: string;
};

/**
 * Asks before anything happens that a link wants. It grows with what the link brings, so that nobody
 * reaches the answer without having passed all of it.
 */
export function LaunchDialog({
  title,
  message,
  children,
  startLabel,
  isDisabled = false,
  isBusy,
  onStart,
  onClose,
  testId,
}: LaunchDialogProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const answerRef = useRef<HTMLDivElement>(null);
  const isAnswerable = useIsAnswerable(answerRef, title);
  return (
    <ModalBackdrop aria-label={title} onClose={onClose}>
      <ModalBody
        testID={testId}
        width="md"
        className={cn(MODAL_MAX_WIDTH_VIEWPORT, "items-stretch gap-5")}
      >
        {/* First, so that the keyboard answers nothing that is still out of sight. */}
        <ModalCloseButton onClose={onClose} />
        <BaseModalTitle
          title={<RevealedText>{title}</RevealedText>}
          className="pe-8 wrap-anywhere whitespace-pre-wrap"
        />
        {message && (
          <p
            data-testid="launch-message"
            className="bg-surface-raised rounded-md px-3 py-2 text-sm wrap-anywhere whitespace-break-spaces"
          >
            <RevealedText>{message}</RevealedText>
          </p>
        )}
        {children}
        <div ref={answerRef} className="flex justify-end">
          <BrandButton
            type="button"
            variant="primary"
            isDisabled={isDisabled || isBusy || !isAnswerable}
            aria-busy={isBusy}
            onClick={onStart}
          >
            {isBusy
              ? t(I18nKey.LAUNCH$STARTING)
              : (startLabel ?? t(I18nKey.LAUNCH$START_CONVERSATION))}
          </BrandButton>
        </div>
      </ModalBody>
    </ModalBackdrop>
  );
}
