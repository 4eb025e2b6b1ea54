/*
 * Runs the filter functions on four small entries and compares short texts instead of whole
 * objects. The first table covers which entries are found, the later tests cover the rows of the
 * filter groups with their counts and marks.
 */
import { expect, test } from "vitest";
import type { CatalogueEntry } from "./catalogue-entry.ts";
import {
  type CatalogueFilters,
  clearFacets,
  countFacets,
  filterEntries,
  type KindTab,
  listFacetGroups,
  NO_FILTERS,
  toggleFacet,
} from "./catalogue-filters.ts";

/**
 * The id follows the name, and the given fields come last so that they win. Without an installed
 * field the state is null, which belongs to no status value.
 */
const entry = (fields: Partial<CatalogueEntry>): CatalogueEntry => ({
  id: fields.name ?? "",
  kind: "skill",
  name: "",
  title: "",
  description: null,
  tags: [],
  marketplace: "house",
  runs_code: false,
  requires: [],
  version: null,
  install_source: null,
  manifest: null,
  install_state: null,
  installed_from: null,
  installed: null,
  ...fields,
});

/**
 * "review" has no known state. That is why it is missing below even when both status values are
 * chosen.
 */
const entries = [
  entry({ name: "github", kind: "mcp", installed: true, runs_code: true, tags: ["git"] }),
  entry({ name: "linear", kind: "mcp", installed: false, tags: ["issues"] }),
  entry({ name: "notes", kind: "plugin", installed: false, runs_code: true, tags: ["git"] }),
  entry({ name: "review", title: "Code Review", tags: ["git", "quality"] }),
];

const filters = (fields: Partial<CatalogueFilters>) => ({ ...NO_FILTERS, ...fields });

// Names stand in the order of the entries, as filtering doesn't sort. In the last row "notes" has
// the tag but runs code, so the two groups together leave nothing.
test.each<[string, KindTab, CatalogueFilters]>([
  ["github linear notes review", "all", NO_FILTERS],
  ["github linear", "mcp", NO_FILTERS],
  ["review", "all", filters({ query: "  code REVIEW " })],
  ["linear notes", "all", filters({ status: new Set(["not_installed"]) })],
  ["github linear notes", "all", filters({ status: new Set(["not_installed", "installed"]) })],
  ["linear review", "all", filters({ content: new Set(["no_code"]) })],
  ["linear review", "all", filters({ tag: new Set(["issues", "quality"]) })],
  ["", "plugin", filters({ tag: new Set(["git"]), content: new Set(["no_code"]) })],
])("finds %j", (names, tab, chosen) => {
  expect(filterEntries(entries, tab, chosen).map(({ name }) => name)).toEqual(
    names.split(" ").filter(Boolean),
  );
});

/** One line for each group: "value count", with a mark where it is chosen. */
const describeGroups = (all: CatalogueEntry[], tab: KindTab, chosen: CatalogueFilters) =>
  listFacetGroups(all, tab, chosen).map(({ rows }) =>
    rows
      .map(({ value, count, checked, disabled }) =>
        [value, count, checked && "chosen", disabled && "off"].filter((v) => v !== false).join(" "),
      )
      .join(", "),
  );

test("counts what each further choice would leave", () => {
  // The status group ignores its own choice and still counts the two others that aren't installed.
  // The other groups count "github" alone, yet list the tags of everything the search finds.
  const installed = toggleFacet(NO_FILTERS, "status", "installed");
  expect(describeGroups(entries, "all", installed)).toEqual([
    "installed 1 chosen, not_installed 2",
    "runs_code 1, no_code 0 off",
    "git 1, issues 0 off, quality 0 off",
  ]);
  // The only skill has a null state, so both rows are at zero and, not being chosen, are off.
  expect(describeGroups(entries, "skill", NO_FILTERS)[0]).toBe(
    "installed 0 off, not_installed 0 off",
  );
  // Without any tag the third group is left out.
  expect(describeGroups([], "all", NO_FILTERS)).toHaveLength(2);
  expect(countFacets(installed)).toBe(1);
  expect(clearFacets({ ...installed, query: "git" })).toEqual(filters({ query: "git" }));
});

test("offers the twelve most frequent tags, and whatever is chosen", () => {
  const names = Array.from({ length: 14 }, (_, index) => String.fromCharCode(97 + index));
  // "n" occurs twice and comes first, then "a" to "k" fill the twelve places. "l" and "m" are cut,
  // but "m" comes back because it is chosen. "gone" is on no entry and still gets a row, which
  // isn't off, so that it can be unchosen.
  const tagged = [entry({ tags: names }), entry({ tags: ["n"] })];
  const rows = describeGroups(tagged, "all", filters({ tag: new Set(["m", "gone"]) }))[2];
  expect(rows).toBe(
    "n 2, a 1, b 1, c 1, d 1, e 1, f 1, g 1, h 1, i 1, j 1, k 1, m 1 chosen, gone 0 chosen",
  );
});
