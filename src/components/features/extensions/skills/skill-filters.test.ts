/*
 * Tests the skill filters from the address of the page to the rows that come out, and back to the
 * address. `show` runs parsing and filtering together and writes each row as a short text, so that
 * an expectation reads much like the page.
 */
import type { SkillRecord } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import {
  applySkillFilters,
  clearSkillFacets,
  countActiveSkillFacets,
  parseSkillFilters,
  skillFiltersToSearchParams,
  toggleSkillFacet,
} from "./skill-filters.ts";

/**
 * All three share a type and a source, so neither facet is offered unless something in it is
 * chosen. "elsewhere" is no known category and counts as "other".
 */
const skills: SkillRecord[] = [
  { name: "code-review", type: "knowledge", source: "public", category: "code-quality" },
  { name: "logo", type: "knowledge", source: "public", category: "design" },
  { name: "notes", type: "knowledge", source: "public", category: "elsewhere", triggers: ["Memo"] },
];

/** What a page with the address shows. */
function show(address: string, isEnabled = (name: string) => name !== "logo") {
  const { found, groups } = applySkillFilters(
    skills,
    isEnabled,
    parseSkillFilters(new URLSearchParams(address)),
  );
  // "design* 1" is a checked row with one skill, and "recommended 0 off" a disabled row with none.
  const rows = groups.map(({ id, rows: all }) => [
    id,
    all
      .map(({ value, count, checked, disabled }) =>
        [value, checked && "*", ` ${count}`, disabled && " off"].filter(Boolean).join(""),
      )
      .join(", "),
  ]);
  return { found: found.map(({ name }) => name).join(" "), ...Object.fromEntries(rows) };
}

test("the filters offer what the skills differ in, with the number that each choice would show", () => {
  expect(show("")).toEqual({
    found: "code-review logo notes",
    state: "enabled 2, disabled 1",
    recommendation: "recommended 1, other 2",
    category: "code-quality 1, design 1, other 1",
  });
  // Two values in one facet widen the result, while the two facets narrow each other.
  // "code-review" misses both facets, so neither of them counts it.
  expect(show("recommendation=other&category=design&category=other")).toEqual({
    found: "logo notes",
    state: "enabled 1, disabled 1",
    recommendation: "recommended 0 off, other* 2",
    category: "code-quality 0 off, design* 1, other* 1",
  });
  // No skill is personal, yet the chosen row stays. "public" still counts 3, because a facet
  // ignores its own choice.
  expect(show("source=personal")).toMatchObject({
    found: "",
    source: "personal* 0, public 3",
    state: "enabled 0 off, disabled 0 off",
  });
  // The plus signs stand for spaces. Trimmed and in lower case, the query finds the trigger
  // "Memo".
  expect(show("q=+MEMO+")).toMatchObject({ found: "notes", state: "enabled 1, disabled 0 off" });
});

test("the address keeps the filters in one order, and nothing that is unknown", () => {
  const filters = parseSkillFilters(
    new URLSearchParams("category=design&q=a&state=+disabled+&state=bogus&state=enabled"),
  );
  const changed = toggleSkillFacet(filters, "category", "automations");
  // The order is that of the facets and their rows, not that of the choices, and "bogus" is gone.
  expect(skillFiltersToSearchParams(changed).toString()).toBe(
    "q=a&state=enabled&state=disabled&category=automations&category=design",
  );
  expect(toggleSkillFacet(changed, "category", "automations")).toEqual(filters);
  // Two states and two categories; the query isn't counted.
  expect(countActiveSkillFacets(changed)).toBe(4);
  expect(skillFiltersToSearchParams(clearSkillFacets(changed)).toString()).toBe("q=a");
});
