/*
 * Sorts skills into project, personal and public by the source string each came from; the type
 * decides only when that source is blank. Grouping runs the classifier on each skill.
 */
import type { SkillRecord } from "@velquin/agent-server-client";

export const SKILL_SCOPES = ["project", "personal", "public"] as const;
export type SkillScope = (typeof SKILL_SCOPES)[number];

const SKILL_DIRECTORY_MARKERS = ["/.agents/skills/", "/.velquin/skills/", "/.velquin/microagents/"];
const SCOPE_WORDS: ReadonlyMap<string, SkillScope> = new Map([
  ["public", "public"],
  ["user", "personal"],
  ["global", "personal"],
  ["project", "project"],
  ["repo", "project"],
  ["sandbox", "project"],
]);

/** Whose a skill is, as far as the place tells from which it was loaded. */
export function classifySkillScope({ source, type }: SkillRecord): SkillScope {
  const path = (source ?? "").trim().replaceAll("\\", "/");
  if (!path) return type === "repo" ? "project" : "public";
  const word = SCOPE_WORDS.get(path.toLowerCase());
  if (word) return word;
  // Must come before the home directory test, which would take `/home/ada/.velquin/cache/skills/x`
  // for personal.
  if (/public-skills|\/\.velquin\/cache\/skills\//i.test(path)) return "public";
  // Only a directory right below the home counts: in `/home/ada/shop/.velquin/skills/x`, `shop`
  // stands between, so the markers make it project.
  if (/^\/(?:Users|home)\/[^/]+\/\.(?:agents|velquin)\//.test(path)) return "personal";
  return SKILL_DIRECTORY_MARKERS.some((marker) => path.includes(marker)) ? "project" : "public";
}

/** Each scope's skills by name. */
export function groupSkillsByScope(
  skills: readonly SkillRecord[],
): Record<SkillScope, SkillRecord[]> {
  const groups: Record<SkillScope, SkillRecord[]> = { project: [], personal: [], public: [] };
  // Sorts a copy, so the caller's array keeps its order.
  for (const skill of skills.toSorted((one, other) => one.name.localeCompare(other.name))) {
    groups[classifySkillScope(skill)].push(skill);
  }
  return groups;
}
