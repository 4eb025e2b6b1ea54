/*
 * Words a percentage as a used and a remaining share in the user's language.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { formatPercent } from "#/i18n/format-number.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** Such as "70% used (30% left)". */
export function useContextUsageText(percent: number): string {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const used = Math.round(percent);
  // Taken from the rounded share, so that the two add up to 100: 69.6 gives 70 and 30.
  const left = 100 - used;
  return t(I18nKey.CONVERSATION$USED_AND_LEFT, {
    used: formatPercent(used),
    left: formatPercent(left),
  });
}
