/*
 * Turns a skill's record into the small labels for its card or, with details, for its dialog. The
 * pills are gathered in a map in the order of display, from the type to the triggers, and the map
 * becomes a list at the end. Licence, compatibility, tools and metadata need the details; the
 * other pills appear in both forms.
 */
import type { SkillRecord } from "@velquin/agent-server-client";
import type { TFunction } from "i18next";
import type { ReactNode } from "react";
import type { CardPill } from "#/components/blocks/skills/skill-card-pill-row.tsx";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { extensionModuleCardPillClassName } from "#/utils/classes/extension-module-card-classes.ts";
import { statusToneBadgeClassName } from "#/utils/classes/status-tone-classes.ts";
import { cn } from "#/utils/cn.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { isDefaultEnabledSkill } from "#/utils/extensions/skill-enablement.ts";
import { getSkillCategory, SKILL_CATEGORY_LABELS } from "./skill-categories.ts";
import { SKILL_TYPE_LABELS } from "./skill-type-labels.ts";

/** What a card says of a skill in a word or two, or with details all that is known of it. */
export function buildSkillPills(
  skill: SkillRecord,
  t: TFunction,
  { withDetails = false } = {},
): CardPill[] {
  const { name, type, version, license, compatibility } = skill;
  // Keyed by id and text, so a trigger that is listed twice gives one pill and the ids in the
  // result are unique. A map keeps the order in which keys were first added.
  const pills = new Map<string, ReactNode>();
  // The version pill of a skill "x" is `skill-version-x` in the short form and
  // `skill-modal-pill-x-version` with details.
  const testIdOf = (id: string) =>
    withDetails ? `skill-modal-pill-${name}-${id}` : `skill-${id}-${name}`;
  const add = (id: string, text: string, className?: string, testId = testIdOf(id)) =>
    pills.set(
      `${id} ${text}`,
      <span
        dir="auto"
        data-testid={testId}
        className={cn(extensionModuleCardPillClassName, className)}
      >
        <TruncatedText>{text}</TruncatedText>
      </span>,
    );

  // A cloud may know other types.
  const typeLabel = getOwn(SKILL_TYPE_LABELS, type);
  // Has a test id built from the type and not from the name, so it is the same in both forms and
  // for all skills of that type.
  if (typeLabel) add("type", t(typeLabel.labelKey), "", `skill-type-badge-${type}`);
  if (isDefaultEnabledSkill(name)) add("recommended", t(I18nKey.SETTINGS$SKILLS_RECOMMENDED));
  const category = getSkillCategory(skill);
  // "other" is also the fallback for unknown categories and would tell the user nothing.
  if (category !== "other") add("category", t(SKILL_CATEGORY_LABELS[category].labelKey));
  if (version) add("version", t(I18nKey.SETTINGS$SKILLS_VERSION, { version }));
  if (withDetails && license) add("license", license);
  if (withDetails && compatibility) add("compatibility", compatibility);
  if (skill.disable_model_invocation) {
    const text = t(I18nKey.SETTINGS$SKILLS_DISABLE_MODEL_INVOCATION);
    add("disable-model-invocation", text, statusToneBadgeClassName.danger);
  }
  if (withDetails) {
    for (const tool of skill.allowed_tools ?? []) add(`tool-${tool}`, tool, "font-mono");
    for (const [key, value] of Object.entries(skill.metadata ?? {})) {
      // Metadata needn't be text: a value `[1]` under the key "a" is shown as "a: [1]", while a
      // string goes in without quotes.
      const text = typeof value === "string" ? value : JSON.stringify(value);
      add(`metadata-${key}`, `${key}: ${text}`);
    }
  }
  for (const trigger of skill.triggers ?? []) add(`trigger-${trigger}`, trigger);
  return [...pills].map(([id, content]) => ({ id, content }));
}
