/*
 * Lists the errors met while reading marketplaces, one line each under a title with their number,
 * and draws nothing when there are none.
 */
import type { MarketplaceCatalogError } from "@velquin/agent-server-client";
import { TriangleAlert } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { hideAddressSecrets } from "#/utils/extensions/hide-address-secrets.ts";
import { ENTRY_KINDS } from "./entry-kinds.ts";

/** What marketplaces hold and nobody can read. */
export function CatalogueErrors({ errors }: { errors: readonly MarketplaceCatalogError[] }) {
  // Has to stay above the early return, since React needs the same hooks in the same order at
  // every render.
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  if (errors.length === 0) return null;

  // Gives "entry (kind): message", with the marketplace in place of a missing entry and no
  // brackets without a kind. A kind that ENTRY_KINDS doesn't hold is shown as it came. The message
  // goes through hideAddressSecrets before it reaches the page.
  function describe({ marketplace, entry, kind, message }: MarketplaceCatalogError): string {
    const labels = [...ENTRY_KINDS].find(([name]) => name === kind)?.[1];
    const kindText = kind && ` (${labels ? t(labels.many) : kind})`;
    return `${entry ?? marketplace}${kindText ?? ""}: ${hideAddressSecrets(message)}`;
  }

  return (
    <section data-testid="marketplace-catalog-errors" className="flex flex-col gap-1 text-sm">
      <h2 className="text-warning-soft-foreground flex items-center gap-2 font-medium">
        <TriangleAlert className="size-4 shrink-0" aria-hidden />
        {t(I18nKey.MARKETPLACES$ERRORS_TITLE, { count: errors.length })}
      </h2>
      <ul className="text-muted flex max-h-40 flex-col gap-1 overflow-y-auto text-xs">
        {errors.map((error) => {
          // Worked out once, as it is both the shown text and part of the key.
          const text = describe(error);
          return (
            <li key={`${error.marketplace} ${text}`} dir="auto" className="wrap-anywhere">
              {text}
            </li>
          );
        })}
      </ul>
    </section>
  );
}
