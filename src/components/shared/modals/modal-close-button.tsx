/*
 * Draws a button with a translated label that calls onClose and keeps no state, so hiding the
 * panel is up to the caller. It is placed absolutely: without a positioned panel around it, it
 * would land in the corner of some outer box.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgModalClose } from "#/icons/modal-close.tsx";
import { cn } from "#/utils/cn.ts";

/** The cross in the corner of a positioned panel. */
export function ModalCloseButton({
  onClose,
  testId,
  className,
  disabled = false,
}: {
  onClose: () => void;
  testId?: string;
  className?: string;
  /**
   * The browser then sends no click, so onClose isn't called.
   */
  disabled?: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <button
      type="button"
      data-testid={testId}
      aria-label={t(I18nKey.BUTTON$CLOSE)}
      onClick={onClose}
      disabled={disabled}
      className={cn(
        "text-tertiary-alt hover:bg-surface-raised hover:text-contrast absolute end-4 top-4 z-10 cursor-pointer rounded-md border-0 bg-transparent disabled:cursor-not-allowed disabled:opacity-50",
        className,
      )}
    >
      <SvgModalClose className="size-4" aria-hidden />
    </button>
  );
}
