import { Info } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { formatList } from "#/i18n/format-list.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** Others sell models of the same names, which a user may take for the free ones. */
export function FreeVelquinModelsNote({ modelIds }: { modelIds: readonly string[] }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <p className="text-feedback-warning flex items-start gap-1.5 text-xs">
      <Info className="mt-px size-3.5 shrink-0" aria-hidden />
      <span className="min-w-0 wrap-anywhere">
        {t(I18nKey.SETTINGS$VELQUIN_FREE_MODELS_NOTE, { ids: formatList(modelIds) })}
      </span>
    </p>
  );
}
