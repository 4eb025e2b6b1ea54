/*
 * Shows an error text with a button that runs the failed query again. The button is disabled and
 * marked busy while the query fetches, so a second click can't ask again meanwhile.
 */
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/**
 * Asks for just two members of a query, so queries for different data fit.
 */
type ProjectRetryRowProps = {
  text: string;
  /** The query that failed. */
  query: { isFetching: boolean; refetch: () => unknown };
};

export function ProjectRetryRow({ text, query }: ProjectRetryRowProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <ErrorAlert className="flex flex-wrap items-center justify-between gap-3">
      {text}
      <BrandButton
        type="button"
        variant="secondary"
        isDisabled={query.isFetching}
        aria-busy={query.isFetching}
        onClick={() => void query.refetch()}
      >
        {t(I18nKey.BUTTON$RETRY)}
      </BrandButton>
    </ErrorAlert>
  );
}
