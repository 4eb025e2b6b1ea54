import { useTranslation } from "react-i18next";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { CatalogueEntry } from "./catalogue-entry.ts";
import { ENTRY_KINDS } from "./entry-kinds.ts";

/** What kind of thing an entry is, and where it comes from. */
export function useEntryOrigin({ kind, marketplace }: CatalogueEntry): string {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const labels = ENTRY_KINDS.get(kind);
  return [labels && t(labels.one), marketplace].filter(Boolean).join(" · ");
}
