import { z } from "zod";
import type { AgentSession } from "../agent/agent-session.ts";
import { type AgentSkill, toAgentSkill } from "../agent/skills.ts";
import { loadProjectSkills, loadShippedSkills, loadUserSkills } from "../workspace/load-skills.ts";
import type { ConversationContext } from "./conversation-context.ts";

const GivenSkills = z.array(
  z
    .object({
      name: z.string(),
      content: z.string(),
      description: z.string().nullish(),
      trigger: z.object({ keywords: z.array(z.string()) }).nullish(),
    })
    .transform(({ trigger, ...skill }) =>
      toAgentSkill({ ...skill, triggers: trigger?.keywords ?? null }),
    ),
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
  { home, extensionsPath }: ConversationContext,
): Promise<AgentSkill[]> {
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
    // The page gives a planner those of them that are on.
    extensionsPath && !("agent" in request) ? loadShippedSkills(extensionsPath) : [],
  ]);

  const disabled = planner?.disabled_skills ?? profile?.disabled_skills ?? [];
  const shippedOn = profile?.public_skills ?? null;
  const chosen = [
    ...own,
    ...shipped.filter(({ name }) => shippedOn?.includes(name) ?? true),
  ].filter(({ name }) => !disabled.includes(name));
  const skills = [
    ...(GivenSkills.safeParse(given).data ?? []),
    ...[...project, ...chosen].map(toAgentSkill),
  ];
  return [
    ...new Map(skills.toReversed().map((skill) => [skill.name, skill])).values(),
  ].toReversed();
}
