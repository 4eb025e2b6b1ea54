/*
 * Checks how a text becomes a slash word, how commands are listed and filtered, and how a skill's
 * text shrinks to one line. The functions are called directly with plain texts and records;
 * nothing is rendered.
 */
import { expect, test } from "vitest";
import { filterCommands, findSlashWord, listCommands } from "./slash-command-items.ts";
import { summarizeSkill } from "./summarize-skill.ts";

test.each([
  ["/", { kind: "command", query: "", start: 0 }],
  ["look at /mo", { kind: "command", query: "mo", start: 8 }],
  ["and/or", null],
  ["/model", { kind: "model-profile", query: "", start: 0 }],
  ["then /model  fa", { kind: "model-profile", query: "fa", start: 5 }],
  ["/modelling", { kind: "command", query: "modelling", start: 0 }],
  ["/model fast ", null],
])("the text %j offers %j", (text, word) => {
  expect(findSlashWord(text)).toEqual(word);
});

test("skills follow the commands, by their own ones or by their name", () => {
  const skills = [
    { name: "review", type: "knowledge" as const, triggers: ["review", "/cr"] },
    { name: "deploy", type: "agentskills" as const, content: "Puts new code beside the old." },
    { name: "silent", type: "repo" as const, triggers: ["always"] },
  ];
  // "/new" is left out here for want of a sandbox. "review" brings only "/cr", "deploy" has no
  // triggers and goes by its name, and "silent" brings nothing.
  const commands = listCommands(skills, { hasSandbox: false });
  const names = (query: string) => filterCommands(commands, query).map(({ command }) => command);
  expect(names("").slice(-3)).toEqual(["/code", "/cr", "/deploy"]);
  // No command or name contains "side", so the longer texts are searched: "/btw" is found by "side
  // question", "/deploy" by "beside".
  expect(names("side")).toEqual(["/btw", "/deploy"]);
  expect(names("code")).toEqual(["/code"]);
  // It works all the same, and Enter must not make another one of it.
  expect(names("new")).toEqual([]);
});

test.each([
  ["---\nname: a\ndescription: 'Finds *bugs*'\n---\n# A", "Finds bugs"],
  ["# Title\n\nRead the [guide](x.md) first. Then act.", "Read the guide first."],
  ["# Only a title", undefined],
])("the skill %j is summed up as %j", (content, summary) => {
  expect(summarizeSkill(content)).toBe(summary);
});
