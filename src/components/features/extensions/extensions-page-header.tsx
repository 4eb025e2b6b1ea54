/*
 * Lays out the head of a "Customize" page: the title, its description, and a button for adding if
 * the page passes one. The button's behaviour stays with the page, which supplies text, state and
 * click handler.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import type { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";

type ExtensionsPageHeaderProps = {
  /**
   * A translation key, not finished text; the header translates it and the button's text itself.
   */
  title: I18nKey;
  /** What the page is for, in paragraphs. */
  children: ReactNode;
  /** Opens the dialog in which the user adds what the page lists. */
  addButton?: { testId: string; text: I18nKey; isDisabled?: boolean; onClick: () => void } | false;
};

export function ExtensionsPageHeader({ title, children, addButton }: ExtensionsPageHeaderProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // `addButton` may be false so that a page can write `condition && {...}`; false and undefined
  // both leave the button out. The wrapping row lets it move below the text when space is short.
  return (
    <header className="flex flex-wrap items-start justify-between gap-4">
      <div className="flex max-w-prose min-w-0 flex-1 basis-80 flex-col gap-1">
        <Typography.PageTitle>{t(title)}</Typography.PageTitle>
        {children}
      </div>
      {addButton && (
        <BrandButton
          type="button"
          variant="secondary"
          testId={addButton.testId}
          isDisabled={addButton.isDisabled}
          aria-haspopup="dialog"
          onClick={addButton.onClick}
        >
          {t(addButton.text)}
        </BrandButton>
      )}
    </header>
  );
}
