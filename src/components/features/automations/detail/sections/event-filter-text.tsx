/*
 * Shows an event filter as code, cut to its beginning until the reader asks for the rest. Whether
 * it is expanded is kept here, while the button below only reports clicks.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { MoreButton } from "./more-button.tsx";

const SHORT_LENGTH = 60;

export function EventFilterText({ filter }: { filter: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isExpanded, setIsExpanded] = useState(false);
  // A filter of exactly 60 characters is shown whole and without a button; from 61 on it is cut
  // and can be expanded.
  const isLong = filter.length > SHORT_LENGTH;
  return (
    <>
      <code dir="ltr" className="block font-mono text-xs break-all">
        {isLong && !isExpanded ? `${filter.slice(0, SHORT_LENGTH)}…` : filter}
      </code>
      {isLong && (
        <MoreButton isExpanded={isExpanded} onToggle={() => setIsExpanded(!isExpanded)}>
          {t(isExpanded ? I18nKey.SETTINGS$SKILLS_SHOW_LESS : I18nKey.SETTINGS$SKILLS_SHOW_MORE)}
        </MoreButton>
      )}
    </>
  );
}
