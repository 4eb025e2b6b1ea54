import type { Skill, SkillRecord } from "@velquin/agent-server-client";
import type { StartRequest } from "./conversation-record.ts";

/** Gives the agent these skills as they are now, but for those whose names it has. */
export function withSkills(request: StartRequest, skills: SkillRecord[]): StartRequest {
  if ("agent" in request || skills.length === 0) return request;
  const { agent_launch_additions: additions } = request;
  const given = additions?.skills ?? [];
  const names = new Set(given.map(({ name }) => name));
  const added = skills
    .filter(({ name }) => !names.has(name))
    .map(({ name, content, triggers, source, description }): Skill => ({
      name,
      content: content ?? "",
      trigger: triggers?.length ? { type: "keyword", keywords: triggers } : null,
      source: source ?? "",
      description: description ?? null,
      is_agentskills_format: true,
    }));
  return { ...request, agent_launch_additions: { ...additions, skills: [...given, ...added] } };
}
