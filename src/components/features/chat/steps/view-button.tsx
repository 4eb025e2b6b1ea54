/*
 * A small text button that leaves the opening itself to the caller's `onClick`; its arrow is
 * hidden from screen readers, so the translated label alone names it.
 */
import { ArrowUpRight } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** Opens as a whole what a card shows the beginning of. */
export function ViewButton({ onClick }: { onClick: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <button
      type="button"
      onClick={onClick}
      className="text-text-secondary hover:text-contrast flex shrink-0 items-center gap-1 text-xs"
    >
      {t(I18nKey.COMMON$VIEW)}
      <ArrowUpRight size={14} aria-hidden />
    </button>
  );
}
