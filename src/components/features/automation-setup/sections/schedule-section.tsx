/*
 * Edits when an automation runs: a frequency, the fields that this frequency needs, and a time
 * zone. Custom gets a cron expression, weekly a weekday, and all but custom and hourly get a time
 * through TimeField. A switch of frequency carries values over, so that custom begins with the
 * schedule from before. All of it lives in the form; nothing is kept here between renders.
 */
import { useTranslation } from "react-i18next";
import { SegmentedToggle } from "#/components/shared/inputs/segmented-toggle.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  type AutomationFrequency,
  FREQUENCY_OPTIONS,
} from "#/utils/automation-setup/form-fields.ts";
import {
  normalizeDateTime,
  normalizeTime,
  normalizeWeekday,
  scheduleToCron,
} from "#/utils/automation-setup/schedule-to-cron.ts";
import { describeSchedule } from "#/utils/automations/describe-schedule.ts";
import { getBrowserTimeZone } from "#/utils/browser/get-browser-time-zone.ts";
import { cn } from "#/utils/cn.ts";
import {
  AgentMark,
  getStreamingClassName,
  SetupSelect,
  SetupTextField,
} from "../form/setup-field.tsx";
import type { SetupForm } from "../form/use-setup-form.ts";

/**
 * Suggestions rather than a limit: the stored zone and the browser's own are put before them.
 */
const TIMEZONES = [
  "America/New_York",
  "America/Chicago",
  "America/Denver",
  "America/Los_Angeles",
  "America/Sao_Paulo",
  "Europe/London",
  "Europe/Paris",
  "Europe/Berlin",
  "Asia/Tokyo",
  "Asia/Shanghai",
  "Asia/Kolkata",
  "Australia/Sydney",
  "UTC",
];

/**
 * The Record type asks for a label for each frequency, so one that is added to the type without a
 * label does not compile.
 */
const FREQUENCY_LABEL_KEYS: Record<AutomationFrequency, I18nKey> = {
  once: I18nKey.AUTOMATION_SETUP$FREQUENCY_ONCE,
  hourly: I18nKey.AUTOMATION_SETUP$FREQUENCY_HOURLY,
  daily: I18nKey.AUTOMATIONS$FREQUENCY_DAILY,
  weekdays: I18nKey.AUTOMATION_SETUP$FREQUENCY_WEEKDAYS,
  weekly: I18nKey.AUTOMATION_SETUP$FREQUENCY_WEEKLY,
  custom: I18nKey.AUTOMATION_SETUP$TYPE_CUSTOM,
};

/** Sunday first. */
const WEEKDAY_LABEL_KEYS = [
  I18nKey.AUTOMATIONS$WEEKDAY_SUN,
  I18nKey.AUTOMATIONS$WEEKDAY_MON,
  I18nKey.AUTOMATIONS$WEEKDAY_TUE,
  I18nKey.AUTOMATIONS$WEEKDAY_WED,
  I18nKey.AUTOMATIONS$WEEKDAY_THU,
  I18nKey.AUTOMATIONS$WEEKDAY_FRI,
  I18nKey.AUTOMATIONS$WEEKDAY_SAT,
];

function TimeField({ form }: { form: SetupForm }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { values, edit } = form;
  const isOnce = values.frequency === "once";
  // A single run needs a date and a time in one value, the others a time alone. The agent mark,
  // the streaming style and the edit all use this field, and the input's type and value turn on
  // the same test, so they have to change together.
  const field = isOnce ? "scheduleDateTime" : "time";
  return (
    <SettingsInput
      testId="setup-time"
      type={isOnce ? "datetime-local" : "time"}
      label={
        <>
          {t(I18nKey.AUTOMATION_SETUP$AT)}
          <AgentMark form={form} field={field} />
        </>
      }
      value={isOnce ? normalizeDateTime(values) : normalizeTime(values.time)}
      // While the user types a part anew, a browser reports none.
      onChange={(value) => value && edit({ [field]: value })}
      className={cn("w-auto", getStreamingClassName(form, field))}
    />
  );
}

/** When it runs. */
export function ScheduleSection({ form }: { form: SetupForm }) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { values, edit } = form;
  const { frequency, timezone, customSchedule } = values;
  // The Set keeps the first of equal names, so the stored zone leads, then the browser's. With
  // "UTC" stored and "Europe/Paris" in the browser the list starts with these two and neither
  // comes again further down. An empty zone is filtered out.
  const zones = [...new Set([timezone, getBrowserTimeZone(), ...TIMEZONES])].filter(Boolean);
  const trigger = { type: "cron", schedule: customSchedule } as const;
  // Only custom needs its schedule put into words, as the other frequencies show theirs in fields.
  // The line below is also left out if the description is no more than the trimmed expression
  // itself.
  const preview = frequency === "custom" ? describeSchedule(trigger, t, i18n.language) : null;

  function setFrequency(next: AutomationFrequency): void {
    // Taken from the values of this render before the edits, as both branches below use it.
    const scheduleDateTime = normalizeDateTime(values);
    // The test of the earlier frequency keeps a second click on custom from writing over an
    // expression that the user has typed. The values passed on still hold the earlier frequency,
    // so from daily the conversion sees "daily" and not "custom".
    if (next === "custom" && frequency !== "custom") {
      // Begins with what the user had.
      edit({ customSchedule: scheduleToCron({ ...values, scheduleDateTime }) });
    }
    edit({ frequency: next });
    // Stores the date that TimeField is about to show. The field writes only when the user changes
    // it, so without this the input could show a date that the form does not hold.
    if (next === "once") edit({ scheduleDateTime });
  }

  // A weekday option takes its value from its place in the label list: Sunday is "0", Saturday
  // "6". Another order of the labels would change which day is stored. The normalized weekday is
  // made a string to match these values.
  return (
    <div className="flex flex-col gap-4">
      <div className={cn("flex flex-col gap-2.5", getStreamingClassName(form, "frequency"))}>
        <span className="text-sm">
          {t(I18nKey.AUTOMATION_SETUP$FREQUENCY)}
          <AgentMark form={form} field="frequency" />
        </span>
        <SegmentedToggle
          testId="setup-frequency"
          ariaLabel={t(I18nKey.AUTOMATION_SETUP$FREQUENCY)}
          value={frequency}
          options={FREQUENCY_OPTIONS.map((value) => ({
            value,
            label: t(FREQUENCY_LABEL_KEYS[value]),
          }))}
          onChange={setFrequency}
          className="w-fit flex-wrap"
        />
      </div>
      <div className="flex flex-wrap items-end gap-4 *:max-w-full">
        {frequency === "custom" && (
          <div className="w-56">
            <SetupTextField
              form={form}
              field="customSchedule"
              label={t(I18nKey.AUTOMATION_SETUP$TYPE_CUSTOM)}
              isCode
            />
          </div>
        )}
        {frequency === "weekly" && (
          <SetupSelect
            form={form}
            field="weekday"
            label={t(I18nKey.AUTOMATIONS$WEEKDAY)}
            value={String(normalizeWeekday(values.weekday))}
            options={WEEKDAY_LABEL_KEYS.map((key, day) => ({ value: String(day), label: t(key) }))}
            className="w-40"
          />
        )}
        {frequency !== "custom" && frequency !== "hourly" && <TimeField form={form} />}
        <SetupSelect
          form={form}
          field="timezone"
          label={t(I18nKey.AUTOMATIONS$TIMEZONE)}
          options={zones.map((zone) => ({ value: zone, label: zone }))}
          className="w-56"
        />
      </div>
      {preview && preview !== customSchedule.trim() && (
        <p className="text-muted text-sm">{preview}</p>
      )}
    </div>
  );
}
