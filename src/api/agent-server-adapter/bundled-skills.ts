import type { AgentContext, AgentSettings, Skill } from "@velquin/agent-server-client";
import { SKILLS_CATALOG } from "@velquin/extensions/skills";
import {
  buildSkillEnablementFilter,
  findInvokedCatalogSkill,
  type SkillEnablement,
} from "#/utils/extensions/skill-enablement.ts";

/** The skills of the catalogue as an agent takes them, each with its whole text. */
export function buildBundledSkills(): Skill[] {
  return SKILLS_CATALOG.map(
    ({ name, content, triggers = [], description, license, compatibility }) => ({
      name,
      content,
      trigger: triggers.length > 0 ? { type: "keyword", keywords: [...triggers] } : null,
      // Only tells where the text is from: the file need not exist on the agent's machine.
      source: `node_modules/@velquin/extensions/skills/${name}/SKILL.md`,
      description: description ?? null,
      is_agentskills_format: true,
      ...(license && { license }),
      ...(compatibility && { compatibility }),
    }),
  );
}

/**
 * What a start adds to the skills that the agent server loads by itself. That is all of them for an
 * ACP agent. The platform's own needs only the one that the first message calls, which may be off.
 */
export function selectLaunchSkills(
  message: string | undefined,
  agentKind: "velquin" | "acp" | undefined,
  enablement: SkillEnablement,
): Skill[] {
  const invoked = findInvokedCatalogSkill(message);
  const isEnabled = buildSkillEnablementFilter(enablement);
  return buildBundledSkills().filter(
    ({ name }) => name === invoked || (agentKind === "acp" && isEnabled(name)),
  );
}

/** The context of an agent that the page sends whole. */
export function buildAgentContext(
  { agent_context }: { agent_context?: AgentSettings["agent_context"] | null },
  enablement: SkillEnablement = {},
): AgentContext {
  const context = structuredClone(agent_context ?? {});
  const own: Record<string, unknown>[] = Array.isArray(context.skills) ? context.skills : [];
  const disabled = enablement.disabledSkills ?? [];
  const isEnabled = buildSkillEnablementFilter(enablement);
  return {
    ...context,
    skills: [
      ...own.filter(({ name }) => typeof name !== "string" || !disabled.includes(name)),
      ...buildBundledSkills().filter(({ name }) => isEnabled(name)),
    ],
    load_public_skills: false,
    load_user_skills: true,
    load_project_skills: true,
    disabled_skills: disabled,
  };
}
