import { expect, onTestFinished, test } from "vitest";
import { openIdleEngine } from "./idle-engine.ts";
import { openSchedules } from "./schedules.ts";
import type { Automation } from "./store/automation.ts";
import { newAutomation } from "./store/new-test-automation.ts";
import { openStore, type Store } from "./store/open-store.ts";

const HALF_HOUR_MS = 1_800_000;
const HOUR_MS = 2 * HALF_HOUR_MS;
const DAY_MS = 24 * HOUR_MS;

/** Begins at a time, and goes on only when the test moves the clock. */
function openAt(start: string, { runsEnd = true } = {}) {
  let time = Date.parse(start);
  let timer: (() => void) | null = null;
  const clock = {
    now: () => new Date(time),
    // The delay is ignored and only the last timer is kept: each move of the clock calls it,
    // whether it is due or not.
    after(_milliseconds: number, work: () => void) {
      timer = work;
      return () => {
        timer = null;
      };
    },
  };
  const store: Store = openStore(":memory:", clock.now);
  const engine = {
    ...openIdleEngine(store),
    // Replaces the idle engine's start. Ending the run at once keeps the next one from being
    // skipped.
    start: (id: string) => {
      if (runsEnd) store.runs.end(id, "COMPLETED");
    },
  };
  const schedules = openSchedules({ store, engine, log: console, clock });
  onTestFinished(() => {
    schedules.close();
    store.close();
  });
  const add = (fields: Partial<Automation>): string => {
    const automation = newAutomation(fields);
    store.automations.save(automation);
    // A saved automation gets its timer only when the schedules look again.
    schedules.look();
    return automation.id;
  };
  const moveBy = (milliseconds: number): void => {
    // Time moves first, so the timer's work already sees the new time.
    time += milliseconds;
    timer?.();
  };
  return {
    store,
    add,
    moveBy,
    /** As long as nothing is scheduled there is no timer either. */
    isIdle: () => timer === null,
    // Pages come newest first; reversed, they can be compared with a list in order of time.
    minutesOf: (id: string) =>
      store.runs
        .pageOf(id, 10_000, 0)
        .map(({ details }) => details?.scheduledFor)
        .reverse(),
    statusesOf: (id: string) => store.runs.pageOf(id, 100, 0).map(({ status }) => status),
  };
}

test("through a year and both time changes each schedule runs at its minutes, and only then", () => {
  const start = "2026-01-01T00:00:00.000Z";
  const { add, moveBy, minutesOf } = openAt(start);
  // Berlin is two hours ahead of UTC in this span and one hour otherwise. The offset is added to
  // the time itself, so the UTC getters read local time: 07:00Z in July becomes 9:00.
  const isSummer = (time: number) =>
    time >= Date.parse("2026-03-29T01:00Z") && time < Date.parse("2026-10-25T01:00Z");
  /** The half hours in the year whose time in Berlin fits. */
  const halfHours = (fits: (local: Date) => boolean) =>
    Array.from({ length: 365 * 48 }, (_, index) => Date.parse(start) + (index + 1) * HALF_HOUR_MS)
      .filter((time) => fits(new Date(time + (isSummer(time) ? 2 : 1) * HOUR_MS)))
      .map((time) => new Date(time).toISOString());
  const isAt = (hour: number, minute: number) => (local: Date) =>
    local.getUTCHours() === hour && local.getUTCMinutes() === minute;
  // Sunday is 0 and Saturday 6, and both leave no remainder.
  const isWorkday = (local: Date) => local.getUTCDay() % 6 !== 0;

  // 2:30 doesn't exist on one day of the year: the run comes with the hour that follows. On another
  // day it comes twice, and counts once.
  const atNight = halfHours(isAt(2, 30)).filter((time) => time !== "2026-10-25T01:30:00.000Z");
  // 87 nights come before 29 March: 31 in January, 28 in February and 28 in March. The run is
  // expected at 01:00Z, which is 3:00 in Berlin.
  atNight.splice(87, 0, "2026-03-29T01:00:00.000Z");

  const expected: [schedule: string, minutes: string[]][] = [
    ["0 9 * * 1-5", halfHours((local) => isAt(9, 0)(local) && isWorkday(local))],
    ["30 * * * *", halfHours((local) => local.getUTCMinutes() === 30)],
    ["0 0 1 * *", halfHours((local) => isAt(0, 0)(local) && local.getUTCDate() === 1)],
    ["30 2 * * *", atNight],
  ];
  const ids = expected.map(([schedule]) =>
    add({ trigger: { type: "cron", schedule, timezone: "Europe/Berlin" } }),
  );
  for (let halfHour = 0; halfHour < 365 * 48; halfHour += 1) moveBy(HALF_HOUR_MS);
  expect(ids.map(minutesOf)).toEqual(expected.map(([, minutes]) => minutes));
}, 60_000);

test("what was missed runs once, and while a run goes on the next is skipped", () => {
  const { add, moveBy, minutesOf, statusesOf, store } = openAt("2026-01-01T08:00:00.000Z", {
    runsEnd: false,
  });
  const id = add({});
  // Passes 9:00 three times, on 1, 2 and 3 January; the one run carries the first of these
  // minutes.
  moveBy(3 * DAY_MS);
  expect(minutesOf(id)).toEqual(["2026-01-01T09:00:00.000Z"]);
  // Now 10:00 on 4 January. The first run is still pending, so the one for 9:00 is skipped.
  moveBy(2 * HOUR_MS);
  expect(statusesOf(id)).toEqual(["SKIPPED", "PENDING"]);
  for (const run of store.runs.activeOf(id)) store.runs.end(run.id, "COMPLETED");
  moveBy(DAY_MS);
  expect(statusesOf(id)).toEqual(["PENDING", "SKIPPED", "COMPLETED"]);
});

test("a clock that is set back repeats no minute, and keeps no automation waiting for the old time", () => {
  const { add, moveBy, minutesOf } = openAt("2026-01-01T08:59:59.000Z");
  const id = add({});
  moveBy(2000);
  // Back before 9:00, which then passes a second time without another run.
  moveBy(-2000);
  moveBy(2000);
  expect(minutesOf(id)).toHaveLength(1);

  moveBy(400 * DAY_MS);
  // From February 2027 back to 2 January 2026. A next time still reckoned from 2027 would leave
  // out the run on 3 January.
  moveBy(-399 * DAY_MS);
  moveBy(DAY_MS);
  expect(minutesOf(id)).toContain("2026-01-03T09:00:00.000Z");

  const always = add({ trigger: { type: "cron", schedule: "* * * * *", timezone: "UTC" } });
  // The two hours bring one run for all minutes missed. The second is expected within a minute of
  // the clock going back, not two hours later.
  moveBy(2 * HOUR_MS);
  moveBy(-2 * HOUR_MS);
  moveBy(60_000);
  expect(minutesOf(always)).toHaveLength(2);
});

test("nothing wakes up while no schedule is on", () => {
  const { add, isIdle, store } = openAt("2026-01-01T08:00:00.000Z");
  // Neither a disabled schedule nor an event trigger may set a timer, though adding each makes the
  // schedules look.
  add({ enabled: false });
  add({ trigger: { type: "event", source: "ci", on: "*" } });
  expect(isIdle()).toBe(true);
  expect(store.automations.nextDue()).toBe(null);
});
