/*
 * Shows a notice with the reason why an automation is disabled and, if known, how long ago that
 * happened. It renders nothing when there is no reason to give.
 */
import { Info } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Automation } from "#/types/automation.ts";
import {
  getAutomationDisabledReason,
  isDraftAutomation,
} from "#/utils/automations/automation-state.ts";
import { formatRelativeTime, isInvalidTimestamp } from "#/utils/data/format-relative-time.ts";

/** Says why the automation doesn't run by itself. */
export function AutomationDisabledReasonBanner({ automation }: { automation: Automation }) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Receives t, so a reason can also be worded here in the user's language.
  const reason = getAutomationDisabledReason(automation, t);
  const { disabled_at: disabledAt } = automation;
  // Drafts get no banner even if a reason was found. This return must stay below the hook call
  // above, because React needs the same hooks in the same order on each render.
  if (!reason || isDraftAutomation(automation)) return null;
  // The time is left out when it is missing or can't be parsed, while the reason still stands.
  return (
    <div
      data-testid="automation-disabled-reason"
      className="border-border bg-surface-raised flex gap-3 rounded-xl border px-4 py-3 text-sm"
    >
      <Info className="text-muted mt-0.5 size-4 shrink-0" aria-hidden />
      <div className="flex min-w-0 flex-col gap-0.5">
        <h2 className="text-contrast font-medium">
          {t(I18nKey.AUTOMATIONS$DETAIL$DISABLED_REASON_HEADING)}
        </h2>
        <p className="wrap-anywhere">
          {/* The backend doesn't always speak the user's language. */}
          <bdi>{reason}</bdi>
        </p>
        {disabledAt && !isInvalidTimestamp(disabledAt) && (
          <p className="text-muted text-xs">
            {t(I18nKey.AUTOMATIONS$DETAIL$DISABLED_AT, {
              time: formatRelativeTime(disabledAt, i18n.language, t),
            })}
          </p>
        )}
      </div>
    </div>
  );
}
