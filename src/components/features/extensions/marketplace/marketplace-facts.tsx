/*
 * Renders a line with a marketplace's source, version and last refresh, followed by pills for the
 * facts that apply to it.
 */
import type { Marketplace } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { extensionModuleCardPillClassName } from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import { formatMoment } from "#/utils/data/format-moment.ts";
import { hideAddressSecrets } from "#/utils/extensions/hide-address-secrets.ts";

/**
 * Joins the address and the version, leaving out what is missing: the source "acme/tools" with ref
 * "main" and resolved ref "abc123" reads "acme/tools @ main (abc123)", and without a ref
 * "acme/tools (abc123)". The separators are part of the pieces, so they vanish along with them.
 * Only the address goes through `hideAddressSecrets`.
 */
function describeSource({ source, ref, resolved_ref }: Marketplace): string {
  const version = [ref && ` @ ${ref}`, resolved_ref && ` (${resolved_ref})`];
  return [hideAddressSecrets(source ?? ""), ...version].filter(Boolean).join("");
}

/** Where a marketplace is, and how it was when it was last read. */
export function MarketplaceFacts({ marketplace }: { marketplace: Marketplace }) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { last_refreshed_at, is_default, token_secret, error_count } = marketplace;
  const source = describeSource(marketplace);
  // When this comes out empty, the part about the last refresh is left off, separator included.
  const when = formatMoment(last_refreshed_at, i18n.language);
  return (
    <div className="text-muted flex flex-wrap items-center gap-2 text-xs">
      <p className="wrap-anywhere">
        <bdi>{source}</bdi>
        {when && ` · ${t(I18nKey.MARKETPLACES$LAST_REFRESHED, { when })}`}
      </p>
      {is_default && (
        <span className={extensionModuleCardPillClassName}>
          {t(I18nKey.MARKETPLACES$DEFAULT_BADGE)}
        </span>
      )}
      {token_secret && (
        <span className={extensionModuleCardPillClassName}>
          {t(I18nKey.MARKETPLACES$TOKEN_BADGE, { secret: token_secret })}
        </span>
      )}
      {error_count > 0 && (
        <span className={cn(extensionModuleCardPillClassName, "text-warning-soft-foreground")}>
          {t(I18nKey.MARKETPLACES$ERRORS_COUNT, { count: error_count })}
        </span>
      )}
    </div>
  );
}
