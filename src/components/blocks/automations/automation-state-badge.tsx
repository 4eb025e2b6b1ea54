/*
 * Labels an automation as active, inactive or draft in a coloured pill. getAutomationDisplayState
 * decides which of the three applies, and the table below turns that into text and colour, so the
 * rules for the state itself don't belong here.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Automation } from "#/types/automation.ts";
import {
  type AutomationDisplayState,
  getAutomationDisplayState,
} from "#/utils/automations/automation-state.ts";
import { statusToneBadgeClassName } from "#/utils/classes/status-tone-classes.ts";
import { cn } from "#/utils/cn.ts";

/**
 * Holds label keys, not texts, because it is built once at load, before a language is known; t
 * runs at each render. A further state won't compile without an entry.
 */
const LOOKS: Record<AutomationDisplayState, { labelKey: I18nKey; className: string }> = {
  active: {
    labelKey: I18nKey.AUTOMATIONS$DETAIL$ACTIVE,
    className: statusToneBadgeClassName.success,
  },
  inactive: {
    labelKey: I18nKey.AUTOMATIONS$DETAIL$INACTIVE,
    className: "bg-surface-raised text-muted",
  },
  draft: {
    labelKey: I18nKey.AUTOMATIONS$DETAIL$DRAFT,
    className: statusToneBadgeClassName.warning,
  },
};

export function AutomationStateBadge({ automation }: { automation: Automation }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { labelKey, className } = LOOKS[getAutomationDisplayState(automation)];
  return (
    <span
      data-testid="automation-state-badge"
      className={cn(
        "inline-flex shrink-0 items-center rounded-full px-2 py-0.5 text-xs font-medium whitespace-nowrap",
        className,
      )}
    >
      {t(labelKey)}
    </span>
  );
}
