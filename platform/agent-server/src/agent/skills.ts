import { basename } from "node:path";
import type { SkillRecord } from "@velquin/agent-server-client";
import { enclose } from "./enclose.ts";

const MAX_LISTED = 200;
const MAX_DESCRIPTION_LENGTH = 500;
const MAX_INSTRUCTIONS_LENGTH = 30_000;

/** Most come with the repository. */
export const LIMIT = "It allows nothing that the user has not.";
const INVITATION = "Read a skill with invoke_skill before you do what it is about.";

export type AgentSkill = {
  name: string;
  content: string;
  description: string | null;
  /** The words with which users ask for it. */
  triggers: string[];
  /** The path of its SKILL.md, beside which its other files lie; null when only the text is here. */
  location: string | null;
  /** The user decides when it is used. */
  isOnCall: boolean;
  /** Holds for all work in the repository, and is told whole. */
  isInstruction: boolean;
};

/** The source of the record must be a path on this machine, if it has any. */
export const toAgentSkill = (skill: SkillRecord): AgentSkill => ({
  name: skill.name,
  content: skill.content ?? "",
  description: skill.description ?? null,
  triggers: skill.triggers ?? [],
  location: skill.source && basename(skill.source) === "SKILL.md" ? skill.source : null,
  isOnCall: skill.disable_model_invocation ?? false,
  isInstruction: skill.type === "repo",
});

/** What a skill says of itself stands before its text. */
const HEADER = /^---\r?\n.*?\r?\n---\s*/s;

/** The text of a skill as an agent reads it. */
export function tellSkill({ location, content }: AgentSkill): string {
  const text = content.replace(HEADER, "").trim();
  if (!location) return text;
  return `Skill location: ${location}\n(Use this path to resolve the relative paths below.)\n\n${text}`;
}

/** What an agent is told of its skills. A repository may bring any number of any length. */
export function describeSkills(skills: AgentSkill[]): string[] {
  const instructions = skills.filter((skill) => skill.isInstruction);
  const whole = instructions.map(({ content }) => content.trim()).join("\n\n");
  const told = `This is how to work here. ${LIMIT}\n\n${whole.slice(0, MAX_INSTRUCTIONS_LENGTH)}`;
  return [whole && enclose("STANDING_INSTRUCTIONS", told), listSkills(skills, INVITATION)];
}

/** The skills that an agent is to read when it needs them. `tellPlace` may say where. */
export function listSkills(
  skills: AgentSkill[],
  invitation: string,
  tellPlace: (skill: AgentSkill) => string = () => "",
): string {
  const listed = skills.filter((skill) => !skill.isInstruction).slice(0, MAX_LISTED);
  if (listed.length === 0) return "";
  const lines = listed.map((skill) => {
    const { name, triggers, description, isOnCall } = skill;
    const words = triggers.length > 0 ? ` (for: ${triggers.join(", ")})` : "";
    const line = `- ${name}${words}: ${description ?? ""}`.slice(0, MAX_DESCRIPTION_LENGTH);
    return line + tellPlace(skill) + (isOnCall ? " Only when the user asks for it." : "");
  });
  return enclose("SKILLS", `${invitation}\n${lines.join("\n")}`);
}
