import { DEFAULT_ENABLED_SKILL_NAMES } from "@velquin/extensions/skills";
import { expect, test } from "vitest";
import {
  buildSkillEnablementFilter,
  CATALOG_SKILL_NAMES,
  findInvokedCatalogSkill,
  migrateSkillEnablement,
  setSkillEnabled,
  skillEnablementEquals,
  type SkillEnablement,
} from "./skill-enablement.ts";

const [usual = "", other = ""] = DEFAULT_ENABLED_SKILL_NAMES;
const unusual =
  CATALOG_SKILL_NAMES.find((name) => !DEFAULT_ENABLED_SKILL_NAMES.includes(name)) ?? "";

test.each<[choice: SkillEnablement, loaded: string[]]>([
  [{}, [usual, other, "mine"]],
  [{ disabledSkills: [usual, "mine"] }, [other]],
  [{ enabledSkills: [] }, ["mine"]],
  [{ enabledSkills: [usual, unusual], disabledSkills: [usual] }, [unusual, "mine"]],
])("%j loads %j", (choice, loaded) => {
  const names = [usual, other, unusual, "mine"];
  expect(names.filter(buildSkillEnablementFilter(choice))).toEqual(loaded);
});

test("a choice is switched in the list that its skill belongs to", () => {
  const choice = { disabledSkills: [usual, "mine"] };
  expect(setSkillEnabled(choice, usual, false)).toEqual({
    enabledSkills: DEFAULT_ENABLED_SKILL_NAMES.filter((name) => name !== usual),
    disabledSkills: ["mine"],
  });
  expect(setSkillEnabled(choice, "mine", true)).toEqual({ disabledSkills: [usual] });
  expect(setSkillEnabled({}, "mine", false)).toEqual({ disabledSkills: ["mine"] });
});

test("what was only refused before becomes a choice with the same skills", () => {
  expect(migrateSkillEnablement({ enabledSkills: [] })).toBeUndefined();
  expect(migrateSkillEnablement({ disabledSkills: ["mine", "mine"] })).toEqual({
    enabled_skills: DEFAULT_ENABLED_SKILL_NAMES,
    disabled_skills: ["mine"],
  });
  expect(migrateSkillEnablement({ disabledSkills: ["mine", usual] })).toEqual({
    enabled_skills: CATALOG_SKILL_NAMES.filter((name) => name !== usual),
    disabled_skills: ["mine"],
  });
});

test("choices are the same whatever the order of their names", () => {
  const defaults = { enabledSkills: DEFAULT_ENABLED_SKILL_NAMES.toReversed(), disabledSkills: [] };
  expect(skillEnablementEquals({}, defaults)).toBe(true);
  expect(skillEnablementEquals({}, { disabledSkills: ["mine"] })).toBe(false);
});

test("a message invokes the skill whose command it begins with", () => {
  const command = `/${unusual.toUpperCase()}`;
  expect(findInvokedCatalogSkill(`  ${command}\nplease`)).toBe(unusual);
  for (const message of [`please ${command}`, unusual, "/", "", null]) {
    expect(findInvokedCatalogSkill(message)).toBeUndefined();
  }
});
