import type { SkillRecord } from "@velquin/agent-server-client";
import { enclose } from "./enclose.ts";

const MAX_LISTED = 200;
const MAX_DESCRIPTION_LENGTH = 500;
const MAX_INSTRUCTIONS_LENGTH = 30_000;

/** Most come with the repository. */
const LIMIT = "This is how to work here. It allows nothing that the user has not.";
const INVITATION = "Read a skill with invoke_skill before you do what it is about.";

export type AgentSkill = {
  name: string;
  content: string;
  description: string | null;
  /** The words with which users ask for it. */
  triggers: string[];
  /** The user decides when it is used. */
  isOnCall: boolean;
  /** Holds for all work in the repository, and is told whole. */
  isInstruction: boolean;
};

export const toAgentSkill = (skill: SkillRecord): AgentSkill => ({
  name: skill.name,
  content: skill.content ?? "",
  description: skill.description ?? null,
  triggers: skill.triggers ?? [],
  isOnCall: skill.disable_model_invocation ?? false,
  isInstruction: skill.type === "repo",
});

/** What an agent is told of its skills. A repository may bring any number of any length. */
export function describeSkills(skills: AgentSkill[]): string[] {
  const instructions = skills.filter((skill) => skill.isInstruction);
  const others = skills.filter((skill) => !skill.isInstruction).slice(0, MAX_LISTED);
  const whole = instructions.map(({ content }) => content.trim()).join("\n\n");
  const lines = others.map(({ name, triggers, description, isOnCall }) => {
    const words = triggers.length > 0 ? ` (for: ${triggers.join(", ")})` : "";
    const condition = isOnCall ? " Only when the user asks for it." : "";
    return `- ${name}${words}: ${description ?? ""}`.slice(0, MAX_DESCRIPTION_LENGTH) + condition;
  });
  return [
    whole &&
      enclose("STANDING_INSTRUCTIONS", `${LIMIT}\n\n${whole.slice(0, MAX_INSTRUCTIONS_LENGTH)}`),
    lines.length > 0 ? enclose("SKILLS", `${INVITATION}\n${lines.join("\n")}`) : "",
  ];
}
