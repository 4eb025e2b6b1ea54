/*
 * Draws a search field and a button for the filters, which is hidden from the md breakpoint up. It
 * keeps no state: the text and the number of filters come from the caller, and typing or pressing
 * goes back through the callbacks.
 */
import { ListFilter } from "lucide-react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SearchInput } from "#/components/shared/inputs/search-input.tsx";
import { StatusBadge } from "#/components/shared/status-badge.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

type SkillsToolbarProps = {
  search: string;
  onSearchChange: (search: string) => void;
  /**
   * At 0 the button has no badge; from 1 upwards the number stands after its label.
   */
  activeFilterCount: number;
  onOpenFilters: () => void;
  /**
   * Left out or undefined, it falls back to the text for skills, so another catalogue can pass its
   * own.
   */
  placeholderKey?: I18nKey | undefined;
};

/** Searches a catalogue. Where there is no room for its filters, a button opens them. */
export function SkillsToolbar({
  search,
  onSearchChange,
  activeFilterCount,
  onOpenFilters,
  placeholderKey = I18nKey.SETTINGS$SKILLS_SEARCH_PLACEHOLDER,
}: SkillsToolbarProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div data-testid="skills-toolbar" className="flex items-center gap-2">
      <SearchInput
        testId="skills-search"
        value={search}
        onChange={onSearchChange}
        placeholderKey={placeholderKey}
        clearLabelKey={I18nKey.MCP$SEARCH_CLEAR}
      />
      <BrandButton
        type="button"
        variant="secondary"
        testId="skills-filters-button"
        className="md:hidden"
        aria-haspopup="dialog"
        onClick={onOpenFilters}
        startContent={<ListFilter className="size-4" aria-hidden />}
      >
        {t(I18nKey.SETTINGS$SKILLS_FILTERS_BUTTON)}
        {activeFilterCount > 0 && <StatusBadge count={activeFilterCount} />}
      </BrandButton>
    </div>
  );
}
