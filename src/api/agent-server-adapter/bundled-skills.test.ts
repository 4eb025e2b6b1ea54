/*
 * Checks which catalogue skills go along with the start of a conversation, and how they join the
 * skills that a stored agent context already has.
 */
import { DEFAULT_ENABLED_SKILL_NAMES } from "@velquin/extensions/skills";
import { expect, test } from "vitest";
import { buildAgentContext, selectLaunchSkills } from "./bundled-skills.ts";

const namesOf = (skills: { name?: unknown }[]) => new Set(skills.map(({ name }) => name));

test("a start brings the skill that its first message calls, even one that is off", () => {
  const off = { enabledSkills: ["debugging"], disabledSkills: ["fix-ci"] };
  // The call is found whatever its case, and beats the skill being off. "debugging" is on but
  // stays out, since the platform's own agent loads such skills by itself.
  expect(namesOf(selectLaunchSkills("/FIX-CI now", "velquin", off))).toEqual(new Set(["fix-ci"]));
  // A command in the middle of a message calls nothing.
  expect(selectLaunchSkills("Run /fix-ci", "velquin", off)).toEqual([]);
  const all = new Set(["debugging", "fix-ci"]);
  expect(namesOf(selectLaunchSkills("/fix-ci", "acp", off))).toEqual(all);
});

test("an agent that is sent whole keeps its own skills, but none that is off", () => {
  const stored = { skills: [{ name: "mine" }, { name: "off" }, { text: "" }], tone: "dry" };
  const context = buildAgentContext({ agent_context: stored }, { disabledSkills: ["off"] });
  expect(context).toMatchObject({
    tone: "dry",
    disabled_skills: ["off"],
    load_public_skills: false,
  });
  // The skill without a name can't be matched against the disabled ones, so it survives as
  // `undefined`.
  const expected = new Set(["mine", undefined, ...DEFAULT_ENABLED_SKILL_NAMES]);
  expect(namesOf(context.skills)).toEqual(expected);
});
