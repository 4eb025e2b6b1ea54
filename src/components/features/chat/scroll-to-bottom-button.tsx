/*
 * A round arrow button that leaves the scrolling itself to onClick.
 */
import { ArrowDown } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

export function ScrollToBottomButton({ onClick }: { onClick: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // pointer-events-auto keeps the button clickable inside a layer that lets clicks through. The
  // arrow is hidden from screen readers, so the label alone names the button.
  return (
    <button
      type="button"
      data-testid="scroll-to-bottom"
      aria-label={t(I18nKey.CHAT_INTERFACE$SCROLL_TO_BOTTOM)}
      onClick={onClick}
      className="border-muted bg-surface-raised hover:bg-interactive-hover pointer-events-auto flex size-8 cursor-pointer items-center justify-center rounded-full border shadow-md"
    >
      <ArrowDown aria-hidden size={16} />
    </button>
  );
}
