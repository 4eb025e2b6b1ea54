/*
 * Tells the user that nothing matches and offers a button to clear the filters. The filters
 * themselves live with the caller, which resets them in onClear.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

type AutomationsFilteredEmptyStateProps = { onClear: () => void; message?: string };

/** Says that a search or a filter has left nothing over. */
export function AutomationsFilteredEmptyState({
  onClear,
  message,
}: AutomationsFilteredEmptyStateProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Only the sentence has the status role, so the button isn't read out as part of the
  // announcement. A message from the caller replaces the standard text.
  return (
    <div
      data-testid="automations-filtered-empty"
      className="border-border flex flex-col items-center gap-3 rounded-xl border border-dashed p-8 text-center text-sm"
    >
      <p role="status" className="text-muted">
        {message ?? t(I18nKey.AUTOMATIONS$NO_FILTER_MATCHES)}
      </p>
      <button
        type="button"
        data-testid="automations-clear-filters"
        onClick={onClear}
        className="text-contrast cursor-pointer underline underline-offset-2"
      >
        {t(I18nKey.AUTOMATIONS$CLEAR_FILTERS)}
      </button>
    </div>
  );
}
