import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";

export function MarketplacePageHeader({ action }: { action?: ReactNode }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <header className="flex flex-wrap items-start justify-between gap-4">
      <div className="flex max-w-prose min-w-0 flex-1 basis-80 flex-col gap-1">
        <Typography.H2>{t(I18nKey.MARKETPLACES$TITLE)}</Typography.H2>
        <Typography.Paragraph className="text-muted">
          {t(I18nKey.MARKETPLACES$PAGE_DESCRIPTION)}
        </Typography.Paragraph>
      </div>
      {action}
    </header>
  );
}
