import type { Skill, SkillRecord } from "@velquin/agent-server-client";
import type { Source } from "../extensions/locate-source.ts";
import type { StartRequest } from "./conversation-record.ts";

/** Gives the agent the skills of the plugins that its start names. They stay as they are now. */
export async function withPluginSkills(
  request: StartRequest,
  loadSkills: (plugin: Source) => Promise<SkillRecord[]>,
): Promise<StartRequest> {
  if (!("plugins" in request) || !request.plugins?.length) return request;
  const found = await Promise.all(request.plugins.map((plugin) => loadSkills(plugin)));
  const skills = found.flat().map(({ name, content, triggers, source, description }): Skill => ({
    name,
    content: content ?? "",
    trigger: triggers?.length ? { type: "keyword", keywords: triggers } : null,
    source: source ?? "",
    description: description ?? null,
    is_agentskills_format: true,
  }));
  const { agent_launch_additions: additions } = request;
  return {
    ...request,
    agent_launch_additions: { ...additions, skills: [...(additions?.skills ?? []), ...skills] },
  };
}
