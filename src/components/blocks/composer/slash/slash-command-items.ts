/*
 * Finds the slash word at the end of a text, and builds and filters the items that answer it.
 * findSlashWord sorts the word into one of two kinds; listCommands makes the items for commands
 * and skills, listProfileCommands those for profiles. filterCommands then narrows either list by
 * the word's query, looking at names first and at longer texts second.
 */
import type { LlmProfileSummary, SkillRecord } from "@velquin/agent-server-client";
import { formatModelDisplayName } from "#/utils/profiles/model-id.ts";
import type { CaretWord } from "../caret-menu/use-caret-menu.ts";
import { BUILT_IN_COMMANDS } from "./slash-command.ts";
import { stripMarkdown, summarizeSkill } from "./summarize-skill.ts";

export type SlashCommandItem = {
  command: string;
  name: string;
  description: string;
  /** Of a skill. What it says can be searched, too. */
  content?: string | null;
};
export type SlashWordKind = "command" | "model-profile";

const DESCRIPTIONS: Record<(typeof BUILT_IN_COMMANDS)[number], string> = {
  "/new": "Creates a new conversation using the same runtime",
  "/btw": "Ask the agent a side question without derailing the main task",
  "/model": "List saved LLM profiles, or switch the conversation LLM profile with /model <name>",
  "/goal":
    "Drive the agent toward an objective until a judge says it's done — /goal <objective> or /goal --max <n> <objective>",
  "/plan":
    "Switch the conversation into Plan mode, or start planning immediately with /plan <task>",
  "/code": "Switch the conversation back to Code mode, or resume immediately with /code <task>",
};

/** With each key that is pressed. */
const MAX_SEARCHED_LENGTH = 10_000;

/** A word that begins with "/". After "/model" it is the name of a profile. */
export function findSlashWord(text: string): Omit<CaretWord<SlashWordKind>, "end"> | null {
  // Tried first, since the general pattern below would take "/model" for a command with the query
  // "model". The word includes the command itself: in "then /model  fa" it is "/model  fa", 10 of
  // 15 characters, so start is 5.
  const model = /(?:^|\s)(\/model(?:\s+(\S*))?)$/.exec(text);
  if (model) {
    const [, word = "", query = ""] = model;
    return { kind: "model-profile", query, start: text.length - word.length };
  }
  // The slash must open the text or follow white space, so "and/or" has no slash word. Further
  // slashes belong to the query: "/a/b" gives "a/b".
  const [, query] = /(?:^|\s)\/(\S*)$/.exec(text) ?? [];
  if (query === undefined) return null;
  // The extra 1 is the slash: "look at /mo" has 11 characters and a query of 2, so start is 8.
  return { kind: "command", query, start: text.length - query.length - 1 };
}

/**
 * A skill gets one command for each trigger that begins with "/". Only the type "agentskills"
 * falls back to the skill's name when there is no such trigger; other types then give no command.
 */
function listCommandsOf({ name, type, triggers }: SkillRecord): string[] {
  const commands = (triggers ?? []).filter((trigger) => trigger.startsWith("/"));
  return commands.length === 0 && type === "agentskills" ? [`/${name}`] : commands;
}

export function listCommands(
  skills: readonly SkillRecord[],
  { hasSandbox }: { hasSandbox: boolean },
): SlashCommandItem[] {
  const ofSkills = skills.flatMap((skill) => {
    const { name, description, content } = skill;
    const searched = content?.slice(0, MAX_SEARCHED_LENGTH);
    // An empty description counts as none, so the summary of the content takes its place. All
    // commands of one skill share this text.
    const about = description ? stripMarkdown(description) : summarizeSkill(content ?? "");
    return listCommandsOf(skill).map((command) => ({
      command,
      name,
      description: about ?? "",
      content: searched,
    }));
  });
  // Built-in commands come before those of skills, and filtering keeps that order.
  return [
    ...BUILT_IN_COMMANDS.filter((command) => hasSandbox || command !== "/new").map((command) => ({
      command,
      name: command.slice(1),
      description: DESCRIPTIONS[command],
    })),
    ...ofSkills,
  ];
}

export const listProfileCommands = (
  profiles: readonly LlmProfileSummary[],
  freeModels: ReadonlySet<string>,
): SlashCommandItem[] =>
  profiles.map(({ name, model }) => ({
    command: `/model ${name}`,
    name,
    description: `Switch to ${formatModelDisplayName(model, freeModels) ?? "this LLM profile"}`,
  }));

/** Those that are called so, or else those that speak of it. */
export function filterCommands(
  items: readonly SlashCommandItem[],
  query: string,
): readonly SlashCommandItem[] {
  // An empty query is contained in every text, so a bare "/" brings back the whole list.
  const wanted = query.toLowerCase();
  const findIn = (getTexts: (item: SlashCommandItem) => (string | null | undefined)[]) =>
    items.filter((item) => getTexts(item).some((text) => text?.toLowerCase().includes(wanted)));
  const named = findIn(({ command, name }) => [command, name]);
  // Enter takes what is offered. It must send a command that works without being listed.
  const isCommand = BUILT_IN_COMMANDS.some((command) => command === `/${wanted}`);
  // Descriptions and contents count only when no command or name matches. A fully typed built-in
  // command skips them too: where "/new" isn't listed, "new" gives an empty list, even if some
  // skill's content has that word.
  return named.length > 0 || isCommand
    ? named
    : findIn(({ description, content }) => [description, content]);
}
