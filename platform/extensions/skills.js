export { SKILLS_CATALOG } from "./generated/skills-catalogue.js";

/** The skills that are on until the user chooses. */
export const DEFAULT_ENABLED_SKILL_NAMES = [
  "add-skill",
  "automation-builder",
  "code-review",
  "debugging",
  "fix-ci",
];

export const SKILL_CATEGORIES = [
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
