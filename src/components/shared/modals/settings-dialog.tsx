import { type ReactNode, type RefObject, useEffect } from "react";
import { cn } from "#/utils/cn.ts";
import { BaseModalTitle } from "./confirmation-modals/base-modal.tsx";
import { ModalBackdrop } from "./modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody, type ModalWidth } from "./modal-body.tsx";

type SettingsDialogProps = {
  isOpen: boolean;
  title: string;
  width?: ModalWidth;
  children: ReactNode;
  /** The buttons, from the left. */
  footer?: ReactNode;
  onClose: () => void;
  /** False where a press beside the dialog would lose what the user has typed. */
  closeOnBackdropClick?: boolean;
  /** Has the keyboard when the dialog opens. Otherwise its first control has. */
  initialFocusRef?: RefObject<HTMLElement | null>;
  testId?: string;
};

/** The frame of the dialogs in which profiles and what belongs to them are managed. */
export function SettingsDialog({ isOpen, ...props }: SettingsDialogProps) {
  return isOpen ? <OpenSettingsDialog {...props} /> : null;
}

function OpenSettingsDialog({
  title,
  width = "md",
  children,
  footer,
  onClose,
  closeOnBackdropClick,
  initialFocusRef,
  testId,
}: Omit<SettingsDialogProps, "isOpen">) {
  // Runs before the backdrop looks for something to focus.
  useEffect(() => initialFocusRef?.current?.focus(), [initialFocusRef]);
  return (
    <ModalBackdrop
      aria-label={title}
      onClose={onClose}
      {...(closeOnBackdropClick !== undefined && { closeOnBackdropClick })}
    >
      <ModalBody
        {...(testId && { testID: testId })}
        width={width}
        className={cn(MODAL_MAX_WIDTH_VIEWPORT, "items-stretch")}
      >
        <BaseModalTitle title={title} />
        {children}
        {footer && <div className="flex flex-wrap justify-end gap-2">{footer}</div>}
      </ModalBody>
    </ModalBackdrop>
  );
}
