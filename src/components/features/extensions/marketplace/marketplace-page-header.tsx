/*
 * Heads the marketplace page with a title, a description and, if the caller can add marketplaces,
 * a button for that.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";
import { ExtensionsPageHeader } from "../extensions-page-header.tsx";

/** Without `onAdd` there is only the catalogue that comes with the page. */
export function MarketplacePageHeader({ onAdd }: { onAdd?: () => void }) {
  // Needed for the description only: the title and the button text are passed on as keys. Without
  // `onAdd`, the `&&` below yields `undefined` in place of the button's settings.
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <ExtensionsPageHeader
      title={I18nKey.MARKETPLACES$TITLE}
      addButton={
        onAdd && {
          testId: "marketplace-add-button",
          text: I18nKey.MARKETPLACES$ADD_BUTTON,
          onClick: onAdd,
        }
      }
    >
      <Typography.Paragraph className="text-muted">
        {t(I18nKey.MARKETPLACES$PAGE_DESCRIPTION)}
      </Typography.Paragraph>
    </ExtensionsPageHeader>
  );
}
