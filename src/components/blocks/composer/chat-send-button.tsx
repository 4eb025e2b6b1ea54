/*
 * Draws the round send button with an arrow, or with a spinner while isPending is set. It decides
 * nothing itself: the caller says when it is disabled and what a click does.
 */
import { ArrowUp } from "lucide-react";
import { useTranslation } from "react-i18next";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

export function ChatSendButton({
  buttonClassName,
  handleSubmit,
  disabled,
  isPending = false,
}: {
  buttonClassName?: string;
  handleSubmit: () => void;
  disabled: boolean;
  /**
   * Changes the icon and aria-busy only. The button can still be clicked, so a caller that wants
   * no second click has to set disabled as well.
   */
  isPending?: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <button
      type="button"
      data-testid="submit-button"
      aria-label={t(I18nKey.CHAT_INTERFACE$TOOLTIP_SEND_MESSAGE)}
      aria-busy={isPending}
      disabled={disabled}
      onClick={handleSubmit}
      className={cn(
        "bg-contrast text-contrast-foreground disabled:bg-interactive-hover disabled:text-muted flex size-8 shrink-0 cursor-pointer items-center justify-center rounded-full transition-colors disabled:cursor-not-allowed",
        buttonClassName,
      )}
    >
      {isPending ? (
        <LoadingSpinner size="small" className="size-4" outerClassName="size-4" />
      ) : (
        <ArrowUp aria-hidden size={18} />
      )}
    </button>
  );
}
