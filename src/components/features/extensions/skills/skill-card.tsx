import type { SkillRecord } from "@velquin/agent-server-client";
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { SkillCardPillRow } from "#/components/blocks/skills/skill-card-pill-row.tsx";
import { SkillIconBadge } from "#/components/blocks/skills/skill-icon-badge.tsx";
import { CirclePlusCheckToggle } from "#/components/shared/buttons/circle-plus-check-toggle.tsx";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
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

type SkillCardProps = {
  skill: SkillRecord;
  isEnabled: boolean;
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
  const description = describeSkill(skill);
  return (
    <article
      aria-label={name}
      data-testid={`skill-card-${name}`}
      // With the mouse the whole card is the button that bears its name.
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
          <h3 className="text-contrast flex min-w-0 font-medium">
            <button
              type="button"
              aria-haspopup="dialog"
              data-testid={`skill-name-${name}`}
              className="focus-visible:outline-focus flex min-w-0 cursor-pointer rounded-sm text-start focus-visible:outline-2 focus-visible:outline-offset-2"
            >
              <TruncatedText>{name}</TruncatedText>
            </button>
          </h3>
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
