import { useState } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgCheckmark } from "#/icons/checkmark.tsx";
import { SvgUPlus } from "#/icons/u-plus.tsx";
import { SvgXMark } from "#/icons/x-mark.tsx";
import { cn } from "#/utils/cn.ts";
import { StyledTooltip } from "./styled-tooltip.tsx";

const CIRCLE_CLASS = "inline-flex size-7 shrink-0 items-center justify-center rounded-full";
const ADD_CLASS =
  "bg-surface-raised text-contrast transition-colors hover:bg-interactive-hover motion-reduce:transition-none";

/** Marks a card that adds something. The card is the control. */
export function CirclePlusBadge({
  className,
  testId,
  tooltipKey = I18nKey.AUTOMATIONS$ADD_AUTOMATION,
}: {
  className?: string;
  testId?: string;
  tooltipKey?: I18nKey;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <StyledTooltip placement="top" content={t(tooltipKey)}>
      <span
        aria-hidden="true"
        data-testid={testId}
        className={cn(CIRCLE_CLASS, ADD_CLASS, className)}
      >
        <SvgUPlus className="size-3" />
      </span>
    </StyledTooltip>
  );
}

type CirclePlusCheckToggleProps = {
  /** What it adds and removes, for whoever doesn't see the card around it. */
  subject?: string;
  isSelected: boolean;
  onToggle: (isSelected: boolean) => void;
  isDisabled?: boolean;
  testId?: string;
  className?: string;
  enableLabelKey?: I18nKey;
  disableLabelKey?: I18nKey;
  enableTooltipKey?: I18nKey;
  disableTooltipKey?: I18nKey;
  removeTooltipKey?: I18nKey;
};

/** Adds and removes the thing that a catalogue card shows. */
export function CirclePlusCheckToggle({
  subject,
  isSelected,
  onToggle,
  isDisabled = false,
  testId,
  className,
  enableLabelKey = I18nKey.SETTINGS$SKILLS_ENABLE_SKILL,
  disableLabelKey = I18nKey.SETTINGS$SKILLS_DISABLE_SKILL,
  enableTooltipKey = I18nKey.COMMON$ENABLE,
  disableTooltipKey,
  removeTooltipKey = I18nKey.COMMON$REMOVE,
}: CirclePlusCheckToggleProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isHovered, setIsHovered] = useState(false);
  const showsRemove = isSelected && isHovered;
  return (
    <StyledTooltip
      placement="top"
      content={t(isSelected ? (disableTooltipKey ?? removeTooltipKey) : enableTooltipKey)}
    >
      <button
        type="button"
        role="switch"
        aria-checked={isSelected}
        aria-label={t(isSelected ? disableLabelKey : enableLabelKey)}
        aria-description={subject}
        data-testid={testId}
        data-showing-remove={showsRemove}
        disabled={isDisabled}
        onPointerEnter={() => setIsHovered(true)}
        onPointerLeave={() => setIsHovered(false)}
        onClick={(event) => {
          // The card around it opens on a click.
          event.stopPropagation();
          onToggle(!isSelected);
          // Else the focus keeps a clicked card's actions in sight. A key press keeps its place.
          if (event.detail > 0) event.currentTarget.blur();
        }}
        className={cn(
          CIRCLE_CLASS,
          // A quick click would be lost with the icon that it began on, when hovering changes that.
          "cursor-pointer disabled:cursor-not-allowed disabled:opacity-50 [&_svg]:pointer-events-none",
          !isSelected && ADD_CLASS,
          isSelected &&
            !showsRemove &&
            "border-contrast border bg-transparent [&_path]:fill-current",
          showsRemove &&
            "bg-danger-soft text-danger-soft-foreground hover:bg-danger hover:text-danger-foreground dark:bg-feedback-error/14 dark:text-feedback-error dark:hover:bg-feedback-error/24 dark:hover:text-feedback-error",
          className,
        )}
      >
        {!isSelected && <SvgUPlus className="size-3" aria-hidden />}
        {isSelected && !showsRemove && <SvgCheckmark className="size-3.5" aria-hidden />}
        {showsRemove && <SvgXMark className="catalog-remove-icon-stroke size-3.5" aria-hidden />}
      </button>
    </StyledTooltip>
  );
}
