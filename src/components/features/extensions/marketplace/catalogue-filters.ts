/*
 * Decides which entries are found and what the filter rows show, without any state of its own. Tab
 * and search are applied first, by searchEntries, and the facets afterwards, by passesFacets.
 * listFacetGroups uses the same two steps, but leaves out one facet at a time, so each row tells
 * how many entries its value would match under the other choices. An empty set of choices means
 * that the facet doesn't narrow anything.
 */
import type { MarketplaceEntryKind } from "@velquin/agent-server-client";
import type { SkillFacetGroupView } from "#/components/blocks/skills/skill-facet-rail.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { toggleSetMember } from "#/utils/data/toggle-set-member.ts";
import type { CatalogueEntry } from "./catalogue-entry.ts";

export type KindTab = MarketplaceEntryKind | "all";

type FacetId = "status" | "content" | "tag";

export type CatalogueFilters = { query: string } & Record<FacetId, ReadonlySet<string>>;

/**
 * NO_FILTERS and every result of clearFacets share these sets. Changing one in place would show up
 * in all of them, so a choice has to be made with a new set.
 */
const NO_FACETS: Record<FacetId, ReadonlySet<string>> = {
  status: new Set(),
  content: new Set(),
  tag: new Set(),
};

export const NO_FILTERS: CatalogueFilters = { query: "", ...NO_FACETS };

const MAX_TAGS = 12;

/** The values of an entry by which it can be found. */
const VALUES: Record<FacetId, (entry: CatalogueEntry) => readonly string[]> = {
  // An entry whose state is null has no value here. It drops out as soon as either status is
  // chosen.
  status: ({ installed }) =>
    installed === null ? [] : [installed ? "installed" : "not_installed"],
  content: ({ runs_code }) => [runs_code ? "runs_code" : "no_code"],
  tag: ({ tags }) => tags,
};

/**
 * Taken from VALUES, so a facet added there is filtered and counted as well. Its group in
 * listFacetGroups has to be written by hand.
 */
const FACET_IDS = Object.keys(VALUES) as FacetId[];

/**
 * Expects a query that is already trimmed and in lower case. The fields are joined with spaces, so
 * a match may cross from one to the next: name "review" and title "Code Review" are found by
 * "review code".
 */
function matchesText({ name, title, description, tags }: CatalogueEntry, query: string): boolean {
  const text = [name, title, description ?? "", ...tags].join(" ");
  return text.toLowerCase().includes(query);
}

/**
 * Within a facet one shared value is enough, but every facet has to pass. The ignored one always
 * does.
 */
function passesFacets(entry: CatalogueEntry, filters: CatalogueFilters, ignored?: FacetId) {
  return FACET_IDS.every((id) => {
    const chosen = filters[id];
    return id === ignored || chosen.size === 0 || VALUES[id](entry).some((v) => chosen.has(v));
  });
}

function searchEntries(
  entries: readonly CatalogueEntry[],
  tab: KindTab,
  { query }: CatalogueFilters,
) {
  const wanted = query.trim().toLowerCase();
  return entries.filter(
    (entry) => (tab === "all" || entry.kind === tab) && matchesText(entry, wanted),
  );
}

/** Values of one group are alternatives. All groups and the search have to be met. */
export const filterEntries = (
  entries: readonly CatalogueEntry[],
  tab: KindTab,
  filters: CatalogueFilters,
): CatalogueEntry[] =>
  searchEntries(entries, tab, filters).filter((entry) => passesFacets(entry, filters));

function countValues(entries: readonly CatalogueEntry[], id: FacetId): Map<string, number> {
  const counts = new Map<string, number>();
  // Counts occurrences, which equals the number of entries only as long as no entry repeats a tag.
  for (const value of entries.flatMap(VALUES[id])) counts.set(value, (counts.get(value) ?? 0) + 1);
  return counts;
}

/**
 * The compare getter returns a function bound to its collator, so it can be taken out and called
 * alone.
 */
const { compare: compareTexts } = new Intl.Collator();

/** The most frequent ones, and whatever is chosen. */
function listTags(found: readonly CatalogueEntry[], chosen: ReadonlySet<string>): string[] {
  // Sorted by falling count, then by text, so that equal counts always come in the same order.
  const tags = [...countValues(found, "tag")]
    .sort(([one, count], [other, otherCount]) => otherCount - count || compareTexts(one, other))
    .map(([tag]) => tag);
  // The Set keeps a chosen tag from being listed twice if it is among the first twelve. Other
  // chosen tags are added at the end, even if no found entry has them, so that they can still be
  // unchosen.
  return [...new Set([...tags.slice(0, MAX_TAGS), ...chosen])];
}

export type CatalogueFacetGroup = SkillFacetGroupView<FacetId>;

/** What the entries can be narrowed by. A choice leaves the counts of its own group as they are. */
export function listFacetGroups(
  entries: readonly CatalogueEntry[],
  tab: KindTab,
  filters: CatalogueFilters,
): CatalogueFacetGroup[] {
  // Only tab and search are applied here. The facets follow for each group, as each leaves out a
  // different one.
  const found = searchEntries(entries, tab, filters);

  function describeRows<Name>(id: FacetId, rows: readonly (Name & { value: string })[]) {
    const counts = countValues(
      found.filter((entry) => passesFacets(entry, filters, id)),
      id,
    );
    return rows.map((row) => {
      const count = counts.get(row.value) ?? 0;
      const checked = filters[id].has(row.value);
      // A chosen row stays enabled at a count of zero, or the choice could not be taken back from
      // it.
      return { ...row, count, checked, disabled: count === 0 && !checked };
    });
  }

  const tags = listTags(found, filters.tag).map((tag) => ({ value: tag, label: tag }));
  return [
    {
      id: "status",
      labelKey: I18nKey.COMMON$STATUS,
      rows: describeRows("status", [
        { value: "installed", labelKey: I18nKey.MARKETPLACES$STATUS_INSTALLED },
        { value: "not_installed", labelKey: I18nKey.MARKETPLACES$STATUS_NOT_INSTALLED },
      ]),
    },
    {
      id: "content",
      labelKey: I18nKey.COMMON$CONTENT,
      rows: describeRows("content", [
        { value: "runs_code", labelKey: I18nKey.MARKETPLACES$RUNS_CODE },
        { value: "no_code", labelKey: I18nKey.MARKETPLACES$CONTENT_NO_CODE },
      ]),
    },
    ...(tags.length > 0
      ? [
          {
            id: "tag" as const,
            labelKey: I18nKey.MARKETPLACES$FACET_TAGS,
            rows: describeRows("tag", tags),
          },
        ]
      : []),
  ];
}

export const toggleFacet = (filters: CatalogueFilters, id: FacetId, value: string) => ({
  ...filters,
  [id]: toggleSetMember(filters[id], value),
});

/** The search stays. */
export const clearFacets = ({ query }: CatalogueFilters): CatalogueFilters => ({
  query,
  ...NO_FACETS,
});

/**
 * Adds up the chosen values, so one status and two tags give 3. The search text isn't counted.
 */
export const countFacets = (filters: CatalogueFilters): number =>
  FACET_IDS.reduce((count, id) => count + filters[id].size, 0);
