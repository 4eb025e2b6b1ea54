/*
 * Turns the schedule of a trigger into words in the reader's language. The cron text is first
 * matched against a fixed time daily, on weekdays or on one weekday; what counts as custom is then
 * tried as a pattern of minutes. If neither has words for it, the trigger's own human text is
 * used, then the raw cron text, then null.
 */
import type { TFunction } from "i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import type { AutomationTrigger } from "#/types/automation.ts";

/**
 * Weekdays run from 0 for Sunday to 6 for Saturday. A custom schedule carries only its trimmed
 * text.
 */
export type ParsedCronSchedule =
  | { kind: "daily" | "weekdays"; hour: number; minute: number }
  | { kind: "weekly"; hour: number; minute: number; weekday: number }
  | { kind: "custom"; raw: string };

/**
 * Takes plain digits only, so lists, ranges, steps and names give null. The text "0" is not empty
 * and passes, which midnight needs.
 */
function parseCronNumber(field: string | undefined, maximum: number): number | null {
  return field && /^\d+$/.test(field) && Number(field) <= maximum ? Number(field) : null;
}

/** Tells the schedules that a form can show from those that only their own text says. */
export function parseCronSchedule(schedule: string): ParsedCronSchedule {
  const raw = schedule.trim();
  const fields = raw.split(/\s+/);
  const [minuteField, hourField, dayOfMonth, month, dayOfWeek = ""] = fields;
  const minute = parseCronNumber(minuteField, 59);
  const hour = parseCronNumber(hourField, 23);
  // An hour of "*" ends here too, which is why describeCronSchedule hands custom schedules on to
  // describeMinuteCron.
  if (fields.length !== 5 || minute === null || hour === null) return { kind: "custom", raw };
  if (dayOfMonth !== "*" || month !== "*") return { kind: "custom", raw };
  if (dayOfWeek === "*" || dayOfWeek === "0-6") return { kind: "daily", hour, minute };
  if (dayOfWeek === "1-5") return { kind: "weekdays", hour, minute };
  // A 7 is over the maximum and leaves the schedule custom, as does a list such as 1,3.
  const weekday = parseCronNumber(dayOfWeek, 6);
  return weekday === null ? { kind: "custom", raw } : { kind: "weekly", hour, minute, weekday };
}

/** The time on the wall, which no zone of the reader's moves. */
const formatTimeOfDay = (hour: number, minute: number, language: string): string =>
  new Date(Date.UTC(2000, 0, 1, hour, minute)).toLocaleTimeString(language, {
    hour: "numeric",
    minute: "2-digit",
    timeZone: "UTC",
  });

/** 2 January 2000 was a Sunday. */
const formatWeekdayName = (weekday: number, language: string): string =>
  new Date(Date.UTC(2000, 0, 2 + weekday)).toLocaleDateString(language, {
    weekday: "long",
    timeZone: "UTC",
  });

function describeMinuteCron(schedule: string, t: TFunction): string | null {
  const [minute = "", ...others] = schedule.trim().split(/\s+/);
  if (others.length !== 4 || others.some((field) => field !== "*")) return null;
  const step = /^\*\/(\d+)$/.exec(minute)?.[1];
  // Without a step, Number(undefined) is NaN, which never equals 1.
  if (minute === "*" || Number(step) === 1) return t(I18nKey.AUTOMATIONS$SCHEDULE$EVERY_MINUTE);
  if (step) return t(I18nKey.AUTOMATIONS$SCHEDULE$EVERY_N_MINUTES, { count: Number(step) });
  return parseCronNumber(minute, 59) === null
    ? null
    : t(I18nKey.AUTOMATIONS$SCHEDULE$HOURLY_AT, { minute: minute.padStart(2, "0") });
}

function describeCronSchedule(schedule: string, t: TFunction, language: string): string | null {
  const parsed = parseCronSchedule(schedule);
  if (parsed.kind === "custom") return describeMinuteCron(schedule, t);
  const time = formatTimeOfDay(parsed.hour, parsed.minute, language);
  if (parsed.kind === "weekly") {
    const weekday = formatWeekdayName(parsed.weekday, language);
    return t(I18nKey.AUTOMATIONS$SCHEDULE$WEEKLY_AT, { weekday, time });
  }
  return parsed.kind === "daily"
    ? t(I18nKey.AUTOMATIONS$SCHEDULE$DAILY_AT, { time })
    : t(I18nKey.AUTOMATIONS$SCHEDULE$WEEKDAYS_AT, { time });
}

/** When a scheduled automation runs, in words as far as there are any. Null for what waits for events. */
export function describeSchedule(
  trigger: AutomationTrigger,
  t: TFunction,
  language: string,
): string | null {
  if (trigger.type === "event") return null;
  const schedule = trigger.schedule?.trim() ?? "";
  // The chain uses || so that a blank text falls through just as null does.
  return (
    (schedule && describeCronSchedule(schedule, t, language)) ||
    trigger.schedule_human?.trim() ||
    schedule ||
    null
  );
}
