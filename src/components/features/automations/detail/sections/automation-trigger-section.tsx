/*
 * Renders the trigger of an automation as a card: a line that sums it up, and below it either the
 * timezone and cron expression of a schedule or the filter of an event. One check of the trigger's
 * type picks the icon, the small heading and the fields. The component keeps no state, so
 * everything is worked out anew from the automation at each render.
 */
import { CalendarClock, Filter, Terminal, Zap } from "lucide-react";
import { useTranslation } from "react-i18next";
import {
  ConfigField,
  SettingsSectionCard,
} from "#/components/blocks/automations/settings-section-card.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgClock } from "#/icons/clock.tsx";
import type { Automation } from "#/types/automation.ts";
import { describeTriggerWithSource } from "#/utils/automations/describe-trigger.ts";
import { EventFilterText } from "./event-filter-text.tsx";

/** When the automation runs. */
export function AutomationTriggerSection({ automation }: { automation: Automation }) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { trigger } = automation;
  const isEvent = trigger.type === "event";
  const summary = describeTriggerWithSource(trigger, t, i18n.language);
  // Trimmed so that stray spaces don't make it differ from the summary in the comparison below. An
  // event has no schedule, hence null.
  const schedule = isEvent ? null : trigger.schedule?.trim();
  // The raw expression gets a field of its own only when the summary says something else; where
  // the summary is that same text, it would stand in the card twice. A missing or blank schedule
  // hides the field as well, since undefined and "" both fail the check in the markup.
  const cron = schedule === summary ? null : schedule;
  return (
    <SettingsSectionCard
      icon={isEvent ? Zap : CalendarClock}
      title={t(I18nKey.AUTOMATIONS$DETAIL$TRIGGER)}
      meta={t(
        isEvent
          ? I18nKey.AUTOMATIONS$DETAIL$TRIGGER_EVENT
          : I18nKey.AUTOMATIONS$DETAIL$TRIGGER_SCHEDULE,
      )}
      testId="automation-trigger"
    >
      <p className="text-contrast text-sm wrap-anywhere">
        {/* Of a schedule without words there are only figures, which are read from the left. */}
        <span dir="auto">{summary}</span>
      </p>
      {!isEvent && (
        <div className="grid gap-4 sm:grid-cols-2">
          <ConfigField icon={SvgClock} label={t(I18nKey.AUTOMATIONS$TIMEZONE)}>
            {automation.timezone || trigger.timezone || "UTC"}
          </ConfigField>
          {cron && (
            <ConfigField icon={Terminal} label={t(I18nKey.AUTOMATIONS$DETAIL$CRON_EXPRESSION)}>
              <code dir="ltr" className="font-mono text-xs">
                {cron}
              </code>
            </ConfigField>
          )}
        </div>
      )}
      {isEvent && trigger.filter && (
        <ConfigField icon={Filter} label={t(I18nKey.AUTOMATIONS$DETAIL$EVENT_FILTER)}>
          <EventFilterText filter={trigger.filter} />
        </ConfigField>
      )}
    </SettingsSectionCard>
  );
}
