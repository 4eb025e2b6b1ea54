/*
 * Puts the facet rail into a dialog, with buttons to clear the filters and to close. Toggles go
 * straight to the owner's `onToggle`, so a choice takes effect at once and closing confirms
 * nothing. The dialog is open for as long as the owner renders it.
 */
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SkillFacetRail, type SkillFacetRailProps } from "./skill-facet-rail.tsx";

/**
 * Builds on the props of the rail, which are passed through untouched. A prop added to the rail is
 * therefore accepted here too.
 */
type SkillFiltersModalProps<GroupId extends string> = SkillFacetRailProps<GroupId> & {
  /**
   * Decides only whether the clear button is there: at 0 it is left out.
   */
  activeCount: number;
  onClearAll: () => void;
  onClose: () => void;
};

/** The filters of a catalogue, where there is no room for them beside it. */
export function SkillFiltersModal<GroupId extends string>({
  activeCount,
  onClearAll,
  onClose,
  ...rail
}: SkillFiltersModalProps<GroupId>) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The list scrolls within 60% of the viewport height, so a long set of filters leaves the footer
  // buttons outside the scrolling part.
  return (
    <SettingsDialog
      isOpen
      testId="skill-filters-modal"
      title={t(I18nKey.SETTINGS$SKILLS_FILTERS_MODAL_TITLE)}
      width="sm"
      onClose={onClose}
      footer={
        <>
          {activeCount > 0 && (
            <BrandButton
              type="button"
              variant="secondary"
              testId="skill-filters-modal-clear"
              onClick={onClearAll}
            >
              {t(I18nKey.SETTINGS$SKILLS_CLEAR_FILTERS)}
            </BrandButton>
          )}
          <BrandButton
            type="button"
            variant="primary"
            testId="skill-filters-modal-done"
            onClick={onClose}
          >
            {t(I18nKey.BUTTON$CLOSE)}
          </BrandButton>
        </>
      }
    >
      <div className="max-h-[60dvh] min-h-0 overflow-y-auto">
        <SkillFacetRail {...rail} />
      </div>
    </SettingsDialog>
  );
}
