import { type Key, type ReactNode, useDeferredValue, useState } from "react";
import { useTranslation } from "react-i18next";
import { LongList } from "#/components/shared/long-list.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  extensionModuleCardGridClassName,
  extensionModuleCardGridContainerClassName,
  extensionModuleEmptyStateClassName,
} from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import { SkillFacetRail, type SkillFacetGroupView } from "./skill-facet-rail.tsx";
import { SkillFiltersModal } from "./skill-filters-modal.tsx";
import { SkillsToolbar } from "./skills-toolbar.tsx";

type FilteredCatalogueProps<Item, GroupId extends string> = {
  /** Begins the test ids of what a catalogue has of its own. */
  testId: string;
  /** Which part of the catalogue is shown, where it has parts. */
  part?: string;
  search: string;
  onSearchChange: (search: string) => void;
  placeholderKey?: I18nKey;
  groups: readonly SkillFacetGroupView<GroupId>[];
  onToggle: (groupId: GroupId, value: string) => void;
  /** How many values are chosen, over all groups. */
  activeFilterCount: number;
  onClearFilters: () => void;
  /** Those that match. */
  items: readonly Item[];
  getKey: (item: Item) => Key;
  /** Draws the card of an item. Best the same function each time: then only changed cards are drawn anew. */
  renderItem: (item: Item) => ReactNode;
  /** Says how many match. */
  summary: string;
  noMatchText: string;
};

/** Hundreds of cards, with a search above them and filters beside them. */
export function FilteredCatalogue<Item, GroupId extends string>({
  testId,
  part,
  search,
  onSearchChange,
  placeholderKey,
  groups,
  onToggle,
  activeFilterCount,
  onClearFilters,
  items,
  getKey,
  renderItem,
  summary,
  noMatchText,
}: FilteredCatalogueProps<Item, GroupId>) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isChoosingFilters, setIsChoosingFilters] = useState(false);
  const chosen = groups.flatMap(({ id, rows }) =>
    rows.filter(({ checked }) => checked).map(({ value }) => [id, value]),
  );
  // Cards take longer to draw than the user to type.
  const results = useDeferredValue(
    items.length === 0 ? (
      <p
        data-testid={`${testId}-no-match`}
        className={cn(extensionModuleEmptyStateClassName, "text-muted text-sm")}
      >
        {noMatchText}
      </p>
    ) : (
      <LongList
        // Another search begins with the cards in sight, however many had been drawn before.
        key={JSON.stringify([part, search, chosen])}
        items={items}
        getKey={getKey}
        renderItem={renderItem}
        // Two of them side by side.
        estimatedItemHeight={90}
        blockSize={6}
        firstBlocks={2}
        className={extensionModuleCardGridClassName}
      />
    ),
  );
  return (
    <div className="flex flex-col gap-4">
      <SkillsToolbar
        search={search}
        onSearchChange={onSearchChange}
        placeholderKey={placeholderKey}
        activeFilterCount={activeFilterCount}
        onOpenFilters={() => setIsChoosingFilters(true)}
      />
      <div className="flex items-start gap-6">
        <SkillFacetRail
          groups={groups}
          onToggle={onToggle}
          className="-ms-2 w-52 shrink-0 max-md:hidden lg:w-60"
        />
        <div
          className={cn(extensionModuleCardGridContainerClassName, "flex flex-1 flex-col gap-3")}
        >
          <div className="text-muted flex min-h-6 items-center gap-3 text-sm">
            <p role="status" data-testid={`${testId}-result-summary`}>
              {summary}
            </p>
            {activeFilterCount > 0 && (
              <button
                type="button"
                data-testid={`${testId}-clear-filters`}
                onClick={onClearFilters}
                className="text-contrast cursor-pointer underline underline-offset-2"
              >
                {t(I18nKey.SETTINGS$SKILLS_CLEAR_FILTERS)}
              </button>
            )}
          </div>
          {results}
        </div>
      </div>
      {isChoosingFilters && (
        <SkillFiltersModal
          groups={groups}
          onToggle={onToggle}
          activeCount={activeFilterCount}
          onClearAll={onClearFilters}
          onClose={() => setIsChoosingFilters(false)}
        />
      )}
    </div>
  );
}
