import { type ReactNode, useEffect, useEffectEvent } from "react";
import { AppearancePortal } from "#/components/shared/appearance-portal.tsx";
import { isUnusedEscape, useEscapeBoundary } from "#/hooks/page/use-close-on-escape.ts";
import { cn } from "#/utils/cn.ts";
import { isTopmostModal, useModalFocus } from "./use-modal-focus.ts";

type ModalBackdropProps = {
  children: ReactNode;
  /** Without it, neither Escape nor a click beside the dialog closes it. */
  onClose?: () => void;
  closeOnEscape?: boolean;
  closeOnBackdropClick?: boolean;
  /** Stays above ordinary dialogs, also above those that open later. */
  elevated?: boolean;
  "aria-label"?: string;
};

export function ModalBackdrop({
  children,
  onClose,
  closeOnEscape = true,
  closeOnBackdropClick = true,
  elevated = false,
  "aria-label": ariaLabel,
}: ModalBackdropProps) {
  const { rootRef, onFocus, onKeyDown } = useModalFocus({ elevated });
  useEscapeBoundary(true);

  const handleKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (!onClose || !isUnusedEscape(event) || !isTopmostModal(rootRef.current)) return;
    // This dialog may be gone before the ones below it hear of the press.
    event.preventDefault();
    onClose();
  });
  useEffect(() => {
    if (!closeOnEscape) return;
    // On the window, so that whatever is open inside the dialog hears the key first.
    const listener = (event: KeyboardEvent) => handleKeyDown(event);
    window.addEventListener("keydown", listener);
    return () => window.removeEventListener("keydown", listener);
  }, [closeOnEscape]);

  return (
    <AppearancePortal>
      <div
        ref={rootRef}
        role="dialog"
        aria-modal="true"
        aria-label={ariaLabel}
        tabIndex={-1}
        onFocus={onFocus}
        onKeyDown={onKeyDown}
        className={cn(
          "fixed inset-0 flex overflow-y-auto overscroll-contain py-4 outline-none",
          elevated ? "z-70" : "z-60",
        )}
      >
        <div
          className="fixed inset-0 bg-black/60"
          onClick={({ detail }) => {
            // The second half of a double click still belongs to the button that opened the dialog.
            if (closeOnBackdropClick && detail < 2) onClose?.();
          }}
        />
        {/* Centred as long as it fits; the margins never push its beginning out of reach. */}
        <div className="relative m-auto">{children}</div>
      </div>
    </AppearancePortal>
  );
}
