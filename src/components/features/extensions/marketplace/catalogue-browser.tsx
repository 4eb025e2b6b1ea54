/*
 * Holds the state of the catalogue page: the chosen kind, the filters and the id of the open
 * entry. Tab and filters go through the pure functions of catalogue-filters to get the visible
 * entries and the filter groups, which FilteredCatalogue draws as cards. A card only sets the open
 * id. The panel then shows that entry in full and gets an action of its own from the same
 * actionFor.
 */
import { useCallback, useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { FilteredCatalogue } from "#/components/blocks/skills/filtered-catalogue.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { CatalogueEntry } from "./catalogue-entry.ts";
import {
  clearFacets,
  countFacets,
  filterEntries,
  type KindTab,
  listFacetGroups,
  NO_FILTERS,
  toggleFacet,
} from "./catalogue-filters.ts";
import type { EntryAction } from "./entry-actions.ts";
import { EntryCard } from "./entry-card.tsx";
import { EntryPanel } from "./entry-panel.tsx";
import { KindTabs } from "./kind-tabs.tsx";

type CatalogueBrowserProps = {
  entries: readonly CatalogueEntry[];
  /** Best the same function until an answer changes: the cards are drawn anew with each. */
  actionFor: (entry: CatalogueEntry) => EntryAction;
};

/**
 * Kept outside the component so that it is the same function at every render.
 */
const getEntryId = ({ id }: CatalogueEntry) => id;

/**
 * Starts "all" at the full length and adds one per entry to its kind, so two servers and a skill
 * give all 3, mcp 2, skill 1. A kind without entries has no key at all. Search and filters don't
 * change these numbers.
 */
function countKinds(entries: readonly CatalogueEntry[]): Map<KindTab, number> {
  const counts = new Map<KindTab, number>([["all", entries.length]]);
  for (const { kind } of entries) counts.set(kind, (counts.get(kind) ?? 0) + 1);
  return counts;
}

/** Everything that can be installed, and one entry at a time in full. */
export function CatalogueBrowser({ entries, actionFor }: CatalogueBrowserProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [tab, setTab] = useState<KindTab>("all");
  const [filters, setFilters] = useState(NO_FILTERS);
  // The id is kept rather than the entry, so the panel shows the new state when entries are
  // replaced after an installation.
  const [openId, setOpenId] = useState<string | null>(null);

  const counts = useMemo(() => countKinds(entries), [entries]);
  const found = useMemo(() => filterEntries(entries, tab, filters), [entries, tab, filters]);
  // Works from all entries and not from the found ones, because the counts of a group have to
  // leave out that group's own choices.
  const groups = useMemo(() => listFacetGroups(entries, tab, filters), [entries, tab, filters]);
  const renderEntry = useCallback(
    (entry: CatalogueEntry) => (
      <EntryCard entry={entry} action={actionFor(entry)} onOpen={() => setOpenId(entry.id)} />
    ),
    [actionFor],
  );

  // Looked up in all entries, so the panel stays open when a filter hides the card behind it. It
  // goes away if the entry itself leaves the list.
  const openEntry = entries.find(({ id }) => id === openId);
  return (
    <>
      <KindTabs active={tab} counts={counts} onChange={setTab} />
      <FilteredCatalogue
        testId="marketplace"
        part={tab}
        search={filters.query}
        onSearchChange={(query) => setFilters((current) => ({ ...current, query }))}
        placeholderKey={I18nKey.MARKETPLACES$SEARCH_PLACEHOLDER}
        groups={groups}
        onToggle={(id, value) => setFilters((current) => toggleFacet(current, id, value))}
        activeFilterCount={countFacets(filters)}
        onClearFilters={() => setFilters(clearFacets)}
        items={found}
        getKey={getEntryId}
        renderItem={renderEntry}
        summary={t(I18nKey.MARKETPLACES$RESULT_COUNT, { count: found.length })}
        noMatchText={t(I18nKey.MARKETPLACES$NO_MATCH)}
      />
      {openEntry && (
        <EntryPanel
          entry={openEntry}
          action={actionFor(openEntry)}
          // An installation may end when another entry is open.
          onClose={() => setOpenId((current) => (current === openEntry.id ? null : current))}
        />
      )}
    </>
  );
}
