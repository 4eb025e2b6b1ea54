export interface CatalogSkill {
  name: string;
  description?: string;
  /** One of `SKILL_CATEGORIES`; any other counts as "other". */
  category?: string;
  /** The whole text of SKILL.md. */
  content: string;
  /** Words in a message that load the skill. Those that begin with "/" are commands. */
  triggers?: readonly string[];
  license?: string;
  compatibility?: string;
}

export const SKILLS_CATALOG: readonly CatalogSkill[];
export const DEFAULT_ENABLED_SKILL_NAMES: readonly string[];
export const SKILL_CATEGORIES: readonly [
  "automations",
  "environment",
  "code-hosting",
  "agent-authoring",
  "code-quality",
  "integrations",
  "writing",
  "design",
  "other",
];
