import { useTranslation } from "react-i18next";
import { AutomationCardSkeleton } from "#/components/blocks/automations/automation-card-skeleton.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** Stands for a list that is still being read, and says so. */
export function ListSkeleton() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div role="status" className="flex flex-col gap-3">
      <span className="sr-only">{t(I18nKey.HOME$LOADING)}</span>
      <AutomationCardSkeleton />
      <AutomationCardSkeleton />
    </div>
  );
}
