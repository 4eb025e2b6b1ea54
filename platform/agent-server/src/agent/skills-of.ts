import { z } from "zod";
import type { AgentSession } from "./agent-session.ts";

const Skills = z.array(
  z.object({
    name: z.string(),
    content: z.string(),
    description: z.string().nullish(),
    trigger: z.object({ keywords: z.array(z.string()) }).nullish(),
  }),
);
export type AgentSkill = z.infer<typeof Skills>[number];

const AgentContext = z.object({ agent_context: z.object({ skills: z.unknown() }) });

/** The skills that the conversation was started with. */
export function skillsOf(request: AgentSession["request"]): AgentSkill[] {
  const skills =
    "agent" in request
      ? AgentContext.safeParse(request.agent).data?.agent_context.skills
      : request.agent_launch_additions?.skills;
  return Skills.safeParse(skills).data ?? [];
}
