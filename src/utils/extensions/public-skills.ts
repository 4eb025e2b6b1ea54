import type { SkillRecord } from "@velquin/agent-server-client";
import { SKILLS_CATALOG } from "@velquin/extensions/skills";

/** The skills that come with the product. */
export const PUBLIC_SKILLS: SkillRecord[] = SKILLS_CATALOG.map((skill) => ({
  ...skill,
  type: "knowledge",
  source: "public",
  triggers: [...(skill.triggers ?? [])],
}));
