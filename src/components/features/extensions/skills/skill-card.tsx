/*
 * Draws one skill as a card with its icon, name, source, switch, a description cut to two lines
 * and its pills. A click on the card hands the skill to `onOpen`, while the switch reports the
 * wanted state to `onToggle`. The card keeps no state itself: whether the skill is enabled comes
 * from the parent.
 */
import type { SkillRecord } from "@velquin/agent-server-client";
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { SkillCardPillRow } from "#/components/blocks/skills/skill-card-pill-row.tsx";
import { SkillIconBadge } from "#/components/blocks/skills/skill-icon-badge.tsx";
import { CardNameButton } from "#/components/shared/buttons/card-name-button.tsx";
import { CirclePlusCheckToggle } from "#/components/shared/buttons/circle-plus-check-toggle.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  extensionModuleCardInteractiveClassName,
  extensionModuleCardSurfaceClassName,
} from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import { buildSkillPills } from "./build-skill-pills.tsx";
import { describeSkill } from "./describe-skill.ts";
import { SkillSource } from "./skill-source.tsx";

/**
 * The memo compares these props by identity. The parent has to pass the same record and the same
 * two functions from one render to the next, or every card is drawn again.
 */
type SkillCardProps = {
  skill: SkillRecord;
  /**
   * Kept apart from the record as a plain boolean, so switching one skill leaves the props of the
   * other cards equal.
   */
  isEnabled: boolean;
  /**
   * Gets the skill as an argument, so that one function can serve all cards. A closure made for
   * each card in each render would defeat the memo.
   */
  onOpen: (skill: SkillRecord) => void;
  onToggle: (name: string, isEnabled: boolean) => void;
};

/** Drawn anew only when its own skill changes: there are hundreds of them. */
export const SkillCard = memo(function SkillCard({
  skill,
  isEnabled,
  onOpen,
  onToggle,
}: SkillCardProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { name, source } = skill;
  // Empty if the skill has neither a description nor a text to take one from; the paragraph is
  // then left out.
  const description = describeSkill(skill);
  // The whole article takes the click, so a control inside it that shouldn't open the skill has to
  // stop the event, as the copy button in SkillSource does.
  return (
    <article
      aria-label={name}
      data-testid={`skill-card-${name}`}
      onClick={() => onOpen(skill)}
      className={cn(
        extensionModuleCardSurfaceClassName,
        extensionModuleCardInteractiveClassName,
        "flex h-full min-w-0 flex-col gap-3 p-4 text-sm",
      )}
    >
      <div className="flex min-w-0 gap-3">
        <SkillIconBadge name={name} />
        <div className="flex min-w-0 flex-1 flex-col gap-0.5">
          <CardNameButton isTopLevel name={name} testId={`skill-name-${name}`} />
          {source && <SkillSource name={name} source={source} testId="skill" />}
        </div>
        <CirclePlusCheckToggle
          subject={name}
          isSelected={isEnabled}
          onToggle={(next) => onToggle(name, next)}
          testId={`skill-toggle-${name}`}
          disableTooltipKey={I18nKey.COMMON$DISABLE}
        />
      </div>
      {description && (
        <p
          data-testid={`skill-description-${name}`}
          dir="auto"
          className="text-muted line-clamp-2 text-start wrap-anywhere"
        >
          {description}
        </p>
      )}
      <SkillCardPillRow pills={buildSkillPills(skill, t)} testId={`skill-triggers-${name}`} />
    </article>
  );
});
