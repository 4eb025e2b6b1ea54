import type { CronTrigger } from "#/types/automation.ts";
import { getBrowserTimeZone } from "#/utils/browser/get-browser-time-zone.ts";
import type { AutomationFormValues } from "./form-fields.ts";

export const DEFAULT_SCHEDULE_TIME = "09:00";
export const DEFAULT_CRON_SCHEDULE = "0 9 * * *";
export const HOURLY_CRON = "0 * * * *";

export type ScheduleValues = Pick<
  AutomationFormValues,
  "time" | "frequency" | "customSchedule" | "scheduleDateTime" | "weekday"
>;

/** A single moment. The year has no place in a schedule. */
export function dateTimeToCron(dateTime: string): string {
  const isWhole = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}$/.test(dateTime);
  // In a zone without summer time every hour exists.
  const date = new Date(isWhole ? `${dateTime}Z` : Number.NaN);
  if (Number.isNaN(date.getTime())) return DEFAULT_CRON_SCHEDULE;
  const parts = [date.getUTCMinutes(), date.getUTCHours(), date.getUTCDate()];
  return `${parts.join(" ")} ${date.getUTCMonth() + 1} *`;
}

export const normalizeWeekday = (weekday: string): number =>
  /^[0-6]$/.test(weekday) ? Number(weekday) : 1;

/** Null for what is no time: an agent may write "9am". */
function parseTime(time: string): { hour: number; minute: number } | null {
  const [, hour = "", minute = "0"] = /^(\d{1,2})(?::(\d{1,2}))?$/.exec(time.trim()) ?? [];
  const isTime = hour !== "" && Number(hour) < 24 && Number(minute) < 60;
  return isTime ? { hour: Number(hour), minute: Number(minute) } : null;
}

/** As a time field shows it. */
export function normalizeTime(time: string): string {
  const parsed = parseTime(time);
  if (!parsed) return DEFAULT_SCHEDULE_TIME;
  return [parsed.hour, parsed.minute].map((part) => String(part).padStart(2, "0")).join(":");
}

export function scheduleToCron(values: ScheduleValues): string {
  const { frequency, customSchedule, scheduleDateTime, weekday } = values;
  if (frequency === "custom") return customSchedule || DEFAULT_CRON_SCHEDULE;
  if (frequency === "once") return dateTimeToCron(scheduleDateTime);
  if (frequency === "hourly") return HOURLY_CRON;
  const time = parseTime(values.time);
  if (!time) return DEFAULT_CRON_SCHEDULE;
  const days = { weekdays: "1-5", weekly: normalizeWeekday(weekday), daily: "*" }[frequency];
  return `${time.minute} ${time.hour} * * ${days}`;
}

const HOUR_MS = 3_600_000;

/** What the clocks there show, as a field for a date and a time writes it. */
function readClock(timeZone: string, time: number): string {
  const format = (zone?: string) =>
    // Swedes write dates like that.
    new Date(time)
      .toLocaleString("sv", { timeZone: zone, dateStyle: "short", timeStyle: "short" })
      .replace(" ", "T");
  try {
    return format(timeZone);
  } catch {
    // An agent may write what is no time zone. The backend tells that better.
    return format();
  }
}

/** The next full hour there. */
export const nextHourDateTime = (timeZone: string, now = Date.now()): string =>
  `${readClock(timeZone, now + HOUR_MS).slice(0, 13)}:00`;

/** A schedule has no year: what has passed would run in the next one, and what is far away too early. */
export function isWithinYear(dateTime: string, timeZone: string, now = Date.now()): boolean {
  const start = readClock(timeZone, now);
  const end = `${Number(start.slice(0, 4)) + 1}${start.slice(4)}`;
  return dateTime > start && dateTime <= end;
}

/** As a field for a date and a time shows it. An agent may write seconds, or no date at all. */
export function normalizeDateTime({
  scheduleDateTime,
  timezone,
}: Pick<AutomationFormValues, "scheduleDateTime" | "timezone">): string {
  const [, date, time] = /^(\d{4}-\d\d-\d\d)[T ](\d\d:\d\d)/.exec(scheduleDateTime.trim()) ?? [];
  const text = `${date}T${time}`;
  return Number.isNaN(Date.parse(text)) ? nextHourDateTime(timezone) : text;
}

export const buildCronTrigger = (
  values: ScheduleValues & Pick<AutomationFormValues, "timezone">,
): CronTrigger => ({
  type: "cron",
  schedule: scheduleToCron({ ...values, customSchedule: values.customSchedule.trim() }),
  timezone: values.timezone.trim() || getBrowserTimeZone(),
});
