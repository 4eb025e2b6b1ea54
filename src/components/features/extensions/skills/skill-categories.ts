/*
 * Gives each category of skills its label and icon, and sorts a skill into one of these
 * categories. The order of the table's keys is also the order of the rows in the category filter.
 */
import type { SkillRecord } from "@velquin/agent-server-client";
import type { SKILL_CATEGORIES } from "@velquin/extensions/skills";
import {
  Bot,
  GitPullRequest,
  type LucideIcon,
  Package,
  Palette,
  PenLine,
  Plug,
  ShieldCheck,
  Workflow,
  Wrench,
} from "lucide-react";
import { I18nKey } from "#/i18n/declaration.ts";

/**
 * Taken from the list in the extensions package, of which only the type is imported. A category
 * added there is a compile error here until the table has an entry for it.
 */
export type SkillCategory = (typeof SKILL_CATEGORIES)[number];

/** In the order in which they are offered. */
export const SKILL_CATEGORY_LABELS: Record<SkillCategory, { labelKey: I18nKey; icon: LucideIcon }> =
  {
    automations: { labelKey: I18nKey.SETTINGS$SKILLS_CATEGORY_AUTOMATIONS, icon: Workflow },
    environment: { labelKey: I18nKey.SETTINGS$SKILLS_CATEGORY_ENVIRONMENT, icon: Wrench },
    "code-hosting": {
      labelKey: I18nKey.SETTINGS$SKILLS_CATEGORY_CODE_HOSTING,
      icon: GitPullRequest,
    },
    "agent-authoring": { labelKey: I18nKey.SETTINGS$SKILLS_CATEGORY_AGENT_AUTHORING, icon: Bot },
    "code-quality": { labelKey: I18nKey.SETTINGS$SKILLS_CATEGORY_CODE_QUALITY, icon: ShieldCheck },
    integrations: { labelKey: I18nKey.SETTINGS$SKILLS_CATEGORY_INTEGRATIONS, icon: Plug },
    writing: { labelKey: I18nKey.SETTINGS$SKILLS_CATEGORY_WRITING, icon: PenLine },
    design: { labelKey: I18nKey.SETTINGS$SKILLS_CATEGORY_DESIGN, icon: Palette },
    other: { labelKey: I18nKey.SETTINGS$SKILLS_CATEGORY_OTHER, icon: Package },
  };

/**
 * A missing, empty or unknown category becomes "other", so "elsewhere" does too. `hasOwn` keeps
 * inherited names such as "toString" from passing as categories.
 */
export const getSkillCategory = ({ category }: SkillRecord): SkillCategory =>
  category && Object.hasOwn(SKILL_CATEGORY_LABELS, category)
    ? (category as SkillCategory)
    : "other";
