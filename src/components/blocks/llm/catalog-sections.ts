import type { TFunction } from "i18next";
import type { SettingsDropdownSection } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";

type Items = SettingsDropdownSection["items"];

/** The two parts in which lists from the model catalogue are shown. */
export function toCatalogSections(
  t: TFunction,
  verified: Items,
  others: Items,
): SettingsDropdownSection[] {
  return [
    { heading: t(I18nKey.MODEL_SELECTOR$VERIFIED), items: verified },
    ...(others.length > 0 ? [{ heading: t(I18nKey.MODEL_SELECTOR$OTHERS), items: others }] : []),
  ];
}
