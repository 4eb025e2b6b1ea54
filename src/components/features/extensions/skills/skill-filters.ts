/*
 * Narrows skills by a text query and by facets such as state or category, and keeps the choices in
 * the address of the page. Parsing makes filters from the address, toggling and clearing make new
 * filters from old ones, and `skillFiltersToSearchParams` writes them back. `applySkillFilters`
 * uses them to give the skills found and, for each facet, its rows with counts. One table defines
 * the facets, and the order of its keys settles the order both in the address and in the groups.
 * The texts to search are kept in a weak map that all calls share.
 */
import type { SkillRecord } from "@velquin/agent-server-client";
import type {
  SkillFacetGroupView,
  SkillFacetRowView,
} from "#/components/blocks/skills/skill-facet-rail.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { isDefaultEnabledSkill } from "#/utils/extensions/skill-enablement.ts";
import { classifySkillScope } from "#/utils/extensions/skill-scope.ts";
import { describeSkill } from "./describe-skill.ts";
import { getSkillCategory, SKILL_CATEGORY_LABELS } from "./skill-categories.ts";
import { SKILL_TYPE_LABELS } from "./skill-type-labels.ts";

type IsEnabled = (name: string) => boolean;

type Facet = {
  labelKey: I18nKey;
  /** In the order of the rows. */
  values: Record<string, { labelKey: I18nKey } & Pick<SkillFacetRowView, "icon">>;
  /**
   * Should give a key of `values`. With anything else, or undefined, the skill is counted in no
   * row and drops out as soon as something is chosen in this facet.
   */
  getValue: (skill: SkillRecord, isEnabled: IsEnabled) => string | undefined;
};

export type SkillFacetId = "state" | "recommendation" | "source" | "category" | "type";

/**
 * A key here is the facet's id, its name in the address and its place in the order, all at once.
 * It mustn't be "q", which holds the query.
 */
const FACETS: Record<SkillFacetId, Facet> = {
  state: {
    labelKey: I18nKey.SETTINGS$SKILLS_FACET_STATE,
    values: {
      enabled: { labelKey: I18nKey.SETTINGS$SKILLS_ENABLED },
      disabled: { labelKey: I18nKey.SETTINGS$SKILLS_DISABLED },
    },
    getValue: ({ name }, isEnabled) => (isEnabled(name) ? "enabled" : "disabled"),
  },
  recommendation: {
    labelKey: I18nKey.SETTINGS$SKILLS_FACET_RECOMMENDATION,
    values: {
      recommended: { labelKey: I18nKey.SETTINGS$SKILLS_RECOMMENDED },
      other: { labelKey: I18nKey.SETTINGS$SKILLS_RECOMMENDATION_OTHER },
    },
    getValue: ({ name }) => (isDefaultEnabledSkill(name) ? "recommended" : "other"),
  },
  source: {
    labelKey: I18nKey.SETTINGS$SKILLS_FACET_SOURCE,
    values: {
      project: { labelKey: I18nKey.SETTINGS$SKILLS_SOURCE_PROJECT },
      personal: { labelKey: I18nKey.SETTINGS$SKILLS_SOURCE_PERSONAL },
      public: { labelKey: I18nKey.SETTINGS$SKILLS_SOURCE_PUBLIC },
    },
    getValue: classifySkillScope,
  },
  category: {
    labelKey: I18nKey.SETTINGS$SKILLS_FACET_CATEGORY,
    values: SKILL_CATEGORY_LABELS,
    getValue: getSkillCategory,
  },
  type: {
    labelKey: I18nKey.SETTINGS$SKILLS_FACET_TYPE,
    values: SKILL_TYPE_LABELS,
    getValue: ({ type }) => type,
  },
};

const FACET_IDS = Object.keys(FACETS) as SkillFacetId[];

/** The values that are chosen of each facet, in the order of its rows. */
export type SkillFilters = { query: string } & Record<SkillFacetId, readonly string[]>;

/**
 * Walks through the known values and not the chosen ones, which drops unknown values, removes
 * duplicates and sets the order in one step: "disabled", "bogus", "enabled" becomes "enabled",
 * "disabled".
 */
function keepKnown(id: SkillFacetId, chosen: readonly string[]): string[] {
  return Object.keys(FACETS[id].values).filter((value) => chosen.includes(value));
}

/** The address of the page keeps the filters under the names of the facets. */
export function parseSkillFilters(parameters: URLSearchParams): SkillFilters {
  const chosen = FACET_IDS.map((id) => [
    id,
    keepKnown(
      id,
      parameters.getAll(id).map((value) => value.trim()),
    ),
  ]);
  // The query stays as it was typed, spaces included; it is trimmed only when it is applied.
  return { query: parameters.get("q") ?? "", ...Object.fromEntries(chosen) };
}

export function skillFiltersToSearchParams(filters: SkillFilters): URLSearchParams {
  // A facet with several choices repeats its name, as in `state=enabled&state=disabled`. An empty
  // query and facets without a choice leave no trace in the address.
  return new URLSearchParams([
    ...(filters.query ? [["q", filters.query]] : []),
    ...FACET_IDS.flatMap((id) => filters[id].map((value) => [id, value])),
  ]);
}

export function toggleSkillFacet(
  filters: SkillFilters,
  id: SkillFacetId,
  value: string,
): SkillFilters {
  const chosen = filters[id];
  const next = chosen.includes(value)
    ? chosen.filter((other) => other !== value)
    : [...chosen, value];
  // The value was added at the end, and `keepKnown` moves it to its place among the rows, or drops
  // it if the facet doesn't know it. The filters passed in stay unchanged.
  return { ...filters, [id]: keepKnown(id, next) };
}

/**
 * An address with nothing but the query parses to an empty list for every facet, so a new facet
 * needs no change here.
 */
export const clearSkillFacets = ({ query }: SkillFilters): SkillFilters =>
  parseSkillFilters(new URLSearchParams({ q: query }));

export const countActiveSkillFacets = (filters: SkillFilters): number =>
  FACET_IDS.reduce((count, id) => count + filters[id].length, 0);

/** Whole texts are long: they are made ready once for a skill, and not at each key press. */
const searchTexts = new WeakMap<SkillRecord, string>();

/**
 * Looked up by the record object itself: a changed skill has to arrive as a new object, or its old
 * text is searched. The weak map lets go of records that nothing else holds.
 */
function getSearchText(skill: SkillRecord): string {
  const known = searchTexts.get(skill);
  if (known !== undefined) return known;
  const { name, description, content, license, compatibility, triggers, allowed_tools } = skill;
  // The result of `describeSkill` is searched besides the raw fields because it can be a paragraph
  // of the content with its line breaks turned into spaces, so a phrase that runs over two lines
  // is found as well. Missing fields join as empty text, and the line break between the parts
  // keeps a one-line query from matching across two of them.
  const parts = [name, describeSkill(skill), description, content, license, compatibility];
  const text = [...parts, ...(triggers ?? []), ...(allowed_tools ?? [])].join("\n").toLowerCase();
  searchTexts.set(skill, text);
  return text;
}

/** The skills that match, and what else the user can narrow them by. */
export function applySkillFilters(
  skills: readonly SkillRecord[],
  isEnabled: IsEnabled,
  filters: SkillFilters,
): { found: SkillRecord[]; groups: SkillFacetGroupView<SkillFacetId>[] } {
  // Every text contains the empty string, so an empty query lets all skills through.
  const query = filters.query.trim().toLowerCase();
  const rated = skills.map((skill) => {
    // Lined up with FACET_IDS: the value at an index belongs to the facet at that index, and the
    // code below relies on it.
    const values = FACET_IDS.map((id) => FACETS[id].getValue(skill, isEnabled));
    return {
      skill,
      values,
      matchesQuery: getSearchText(skill).includes(query),
      /** The facets whose choice leaves it out. */
      missed: FACET_IDS.filter(
        (id, index) => filters[id].length > 0 && !filters[id].includes(values[index] ?? ""),
      ),
    };
  });
  const matching = rated.filter(({ matchesQuery }) => matchesQuery);

  // With `recommendation=other&category=design`, a skill that misses only the category is still
  // counted in the category rows, and one that misses both is counted in neither facet. Each
  // number thus tells what a value would bring while the other facets stay as they are.
  const groups = FACET_IDS.flatMap((id, index) => {
    const chosen = filters[id];
    // Taken from all skills and not from the matching ones, so a row falls to 0 during a search
    // instead of vanishing.
    const present = new Set(rated.map(({ values }) => values[index]));
    const { labelKey, values } = FACETS[id];
    const offered = Object.entries(values).filter(([value]) => present.has(value));
    // With one value there is nothing to choose.
    if (offered.length < 2 && chosen.length === 0) return [];
    // Its own choice doesn't change what a facet counts.
    const counted = matching.filter(({ missed }) => missed.every((other) => other === id));
    const rows = Object.entries(values)
      .filter(([value]) => present.has(value) || chosen.includes(value))
      .map(([value, look]) => {
        const count = counted.filter((item) => item.values[index] === value).length;
        const checked = chosen.includes(value);
        // An unchecked row without skills is disabled, as choosing it would add nothing. A checked
        // one stays usable even at 0, since otherwise the choice couldn't be taken back.
        return { value, ...look, count, checked, disabled: count === 0 && !checked };
      });
    return { id, labelKey, rows };
  });
  // One fitting value is enough within a facet, but every facet with a choice has to fit. The
  // skills keep the order in which they came.
  const found = matching.filter(({ missed }) => missed.length === 0).map(({ skill }) => skill);
  return { found, groups };
}
