/*
 * Draws a warning triangle with a translated explanation, which serves both as the tooltip and as
 * the accessible name.
 */
import { TriangleAlert } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Tooltip } from "#/components/shared/tooltip.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** Stands beside a model that the backend doesn't list any more. */
export function ModelCatalogWarning({ compact = false }: { compact?: boolean }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // In compact form the visible words are left out, so this text, as the label of the "img" role,
  // is all that a screen reader gets.
  const help = t(I18nKey.SETTINGS$MODEL_NOT_LISTED_HELP);
  return (
    <Tooltip content={help}>
      <span
        role="img"
        aria-label={help}
        className="text-feedback-warning inline-flex shrink-0 items-center gap-1 text-xs"
      >
        <TriangleAlert className="size-3.5" aria-hidden />
        {!compact && t(I18nKey.SETTINGS$MODEL_NOT_LISTED)}
      </span>
    </Tooltip>
  );
}
