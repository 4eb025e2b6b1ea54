import { Cron } from "croner";
import type { Trigger } from "./store/automation.ts";

type Schedule = Pick<Extract<Trigger, { type: "cron" }>, "schedule" | "timezone">;

/** The zones that a schedule may name. */
export const TIME_ZONES = ["UTC", ...Intl.supportedValuesOf("timeZone")];

export function isTimeZone(name: string): boolean {
  try {
    new Intl.DateTimeFormat("en", { timeZone: name });
    return true;
  } catch {
    return false;
  }
}

/** Throws for what is no schedule. Null for one that never comes, such as on 30 February. */
export function nextTime({ schedule, timezone }: Schedule, after: Date): Date | null {
  // Besides these it reads dates, and names such as "@daily".
  if (schedule.trim().split(/\s+/).length !== 5) {
    throw new Error(`A schedule has five fields, such as "0 9 * * 1-5".`);
  }
  return new Cron(schedule, { mode: "5-part", timezone: timezone || "UTC" }).nextRun(after);
}
