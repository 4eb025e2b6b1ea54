import { existsSync } from "node:fs";
import { isAbsolute, join } from "node:path";
import { z } from "zod";
import type { AgentSession } from "../agent/agent-session.ts";
import { type AgentSkill, toAgentSkill } from "../agent/skills.ts";
import { loadProjectSkills, loadShippedSkills, loadUserSkills } from "../workspace/load-skills.ts";
import type { ConversationContext } from "./conversation-context.ts";

const GivenSkills = z.array(
  z.object({
    name: z.string(),
    content: z.string(),
    description: z.string().nullish(),
    source: z.string().catch(""),
    trigger: z.object({ keywords: z.array(z.string()) }).nullish(),
  }),
);

const PlannerContext = z.object({
  skills: z.unknown(),
  disabled_skills: z.array(z.string()).catch([]),
  load_user_skills: z.boolean().catch(false),
  load_project_skills: z.boolean().catch(false),
});

/**
 * What the agent of a conversation knows to do: what the start brought along, what its repository
 * has, and what its profile leaves on of the user's and the shipped skills. The first of a name wins.
 */
export async function loadAgentSkills(
  { request, profile, workingDirectory }: Omit<AgentSession, "skills">,
  context: ConversationContext,
): Promise<AgentSkill[]> {
  const { home, extensionsPath, settings } = context;
  const planner =
    "agent" in request ? PlannerContext.safeParse(request.agent.agent_context).data : undefined;
  const given = planner
    ? planner.skills
    : "agent_launch_additions" in request && request.agent_launch_additions?.skills;
  const usesUsers = planner?.load_user_skills ?? true;
  const usesProjects = planner?.load_project_skills ?? true;
  const [project, own, shipped] = await Promise.all([
    usesProjects ? loadProjectSkills(workingDirectory) : [],
    usesUsers ? loadUserSkills(home) : [],
    // The page gives planners and external agents those of them that are on.
    extensionsPath && profile ? loadShippedSkills(extensionsPath) : [],
  ]);

  const disabled =
    planner?.disabled_skills ?? profile?.disabled_skills ?? settings.disabledSkills();
  const shippedOn = profile?.public_skills ?? null;
  const chosen = [
    ...own,
    ...shipped.filter(({ name }) => shippedOn?.includes(name) ?? true),
  ].filter(({ name }) => !disabled.includes(name));
  const skills = [
    ...(GivenSkills.safeParse(given).data ?? []).map(({ trigger, source, ...skill }) => ({
      ...skill,
      triggers: trigger?.keywords,
      source: findFile(source, context),
    })),
    ...project,
    ...chosen,
  ].map(toAgentSkill);
  return [
    ...new Map(skills.toReversed().map((skill) => [skill.name, skill])).values(),
  ].toReversed();
}

/** Where the file is that a start names as the source of a skill; null when only its text came along. */
function findFile(source: string, { extensionsPath, plugins }: ConversationContext): string | null {
  const [, shipped] = /\/@velquin\/extensions\/(.+)$/.exec(source) ?? [];
  if (shipped && extensionsPath) return findExisting(join(extensionsPath, shipped));
  return plugins.locateFile(source) ?? (isAbsolute(source) ? findExisting(source) : null);
}

const findExisting = (path: string) => (existsSync(path) ? path : null);
