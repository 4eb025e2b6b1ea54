import type { SkillRecord } from "@velquin/agent-server-client";
import { I18nKey } from "#/i18n/declaration.ts";

/** How the agent comes to use a skill. */
export const SKILL_TYPE_LABELS: Record<NonNullable<SkillRecord["type"]>, { labelKey: I18nKey }> = {
  agentskills: { labelKey: I18nKey.SETTINGS$SKILLS_TYPE_AGENTSKILLS },
  knowledge: { labelKey: I18nKey.SETTINGS$SKILLS_TYPE_KNOWLEDGE },
  repo: { labelKey: I18nKey.SETTINGS$SKILLS_TYPE_REPO },
};
