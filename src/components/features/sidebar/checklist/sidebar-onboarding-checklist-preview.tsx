/*
 * Fills the tooltip of a checklist row with the item's icon, title, description and two links: one
 * to its documentation, one to where the item is done. It keeps no state and does no tracking of
 * its own; both clicks are handed to callbacks that the row passes in. The action link is the same
 * DestinationLink that the row uses, so both open the item in the same way, in the app or in a new
 * tab.
 */
import { ExternalLink } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { ChecklistItem } from "./checklist-items.ts";
import { DestinationLink } from "./destination-link.tsx";
import { SidebarOnboardingChecklistIcon } from "./sidebar-onboarding-checklist-icon.tsx";

type SidebarOnboardingChecklistPreviewProps = {
  item: ChecklistItem;
  /**
   * Runs beside the navigation of a real link, so it must not navigate by itself.
   */
  onActionClick: () => void;
  onDocsClick: () => void;
};

/** Tells what an item is about, beside its row. */
export function SidebarOnboardingChecklistPreview({
  item,
  onActionClick,
  onDocsClick,
}: SidebarOnboardingChecklistPreviewProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div className="flex flex-col gap-3">
      <p className="text-contrast flex items-center gap-2 text-sm font-medium">
        <SidebarOnboardingChecklistIcon id={item.id} />
        {t(item.titleKey)}
      </p>
      <p className="text-muted text-xs leading-5">{t(item.descriptionKey)}</p>
      <div className="flex items-center justify-between gap-3">
        <a
          href={item.documentation}
          target="_blank"
          rel="noopener noreferrer"
          onClick={onDocsClick}
          className="text-muted hover:text-contrast inline-flex items-center gap-1 text-xs underline underline-offset-2"
        >
          {t(I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_DOCS_LINK)}
          <ExternalLink className="size-3" aria-hidden />
        </a>
        <DestinationLink
          item={item}
          onClick={onActionClick}
          className="bg-primary text-contrast-foreground rounded-md px-3 py-1.5 text-xs font-medium hover:opacity-80"
        >
          {t(item.actionKey)}
        </DestinationLink>
      </div>
    </div>
  );
}
