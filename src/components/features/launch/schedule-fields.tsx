/*
 * Draws two text fields side by side, one for a schedule and one for its time zone, with a hint
 * below. It keeps no state of its own: each edit goes to onChange as a whole new Schedule, with
 * the other field carried over. Nothing here checks the text, so a half-typed schedule reaches the
 * parent too.
 */
import { useTranslation } from "react-i18next";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

export type Schedule = { schedule: string; timezone: string };

type ScheduleFieldsProps = { value: Schedule; onChange: (value: Schedule) => void };

/** When an automation runs, as its plugin suggests it. */
export function ScheduleFields({ value, onChange }: ScheduleFieldsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Both fields stay left to right, even on a page whose language runs the other way.
  return (
    <div className="flex flex-col gap-2">
      <div className="flex flex-wrap gap-4">
        <SettingsInput
          className="flex-1 basis-40"
          dir="ltr"
          label={t(I18nKey.LAUNCH$TRIGGER_SCHEDULE_LABEL)}
          placeholder={t(I18nKey.LAUNCH$TRIGGER_SCHEDULE_PLACEHOLDER)}
          value={value.schedule}
          onChange={(schedule) => onChange({ ...value, schedule })}
        />
        <SettingsInput
          className="flex-1 basis-40"
          dir="ltr"
          label={t(I18nKey.LAUNCH$TRIGGER_TIMEZONE_LABEL)}
          placeholder={t(I18nKey.LAUNCH$TRIGGER_TIMEZONE_PLACEHOLDER)}
          value={value.timezone}
          onChange={(timezone) => onChange({ ...value, timezone })}
        />
      </div>
      <p className="text-muted text-xs">{t(I18nKey.LAUNCH$TRIGGER_EDIT_HINT)}</p>
    </div>
  );
}
