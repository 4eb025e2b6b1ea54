import type { Logger } from "../../server-kit/src/http/logger.ts";
import { messageOf } from "./message-of.ts";
import type { RunEngine } from "./run-engine.ts";
import { nextTime } from "./schedule.ts";
import type { Automation } from "./store/automation.ts";
import type { Store } from "./store/open-store.ts";

export type Clock = {
  now(): Date;
  /** Gives what calls the work off. */
  after(milliseconds: number, work: () => void): () => void;
};

export const systemClock: Clock = {
  now: () => new Date(),
  after(milliseconds, work) {
    const timer = setTimeout(work, milliseconds);
    return () => clearTimeout(timer);
  },
};

/** Timers stand still while the machine sleeps, and know nothing of a clock that is set. */
const LONGEST_WAIT_MS = 30_000;
/** So many begin at once: requests get their turn in between. */
const BATCH = 50;
/** A clock that is put right by less repeats no minute. */
const CLOCK_SLIP_MS = 5 * 60_000;

type Options = { store: Store; engine: RunEngine; log: Logger; clock: Clock };

export type Schedules = ReturnType<typeof openSchedules>;

/** Starts runs when they are due. What was missed in the meantime runs once. */
export function openSchedules({ store, engine, log, clock }: Options) {
  let callOff = () => {};
  let lastLook = Infinity;

  function look(): void {
    callOff();
    let wait = LONGEST_WAIT_MS;
    try {
      const time = clock.now().getTime();
      if (time < lastLook) putDueTimesRight();
      lastLook = time;
      if (store.automations.due(1).length > 0) beginDue();
      const due = store.automations.nextDue();
      if (due === null) return;
      wait = Math.min(wait, Math.max(0, Date.parse(due) - clock.now().getTime()));
    } catch (error) {
      log.error(`What is due has to wait: ${messageOf(error)}`);
    }
    callOff = clock.after(wait, look);
  }

  /** The run and the next time are written together: whenever the process ends, no minute is done twice. */
  function beginDue(): void {
    const begun = store.atOnce(() =>
      store.automations.due(BATCH).flatMap((automation) => {
        const { id, dueAt } = automation;
        store.automations.setDue(id, timeAfter(automation, clock.now()));
        const details = { startedBy: "cron" as const, scheduledFor: dueAt };
        if (store.runs.activeOf(id).length > 0) {
          const skippedFor = "The run before it had not ended yet.";
          store.runs.add({ automationId: id, details, skippedFor });
          return [];
        }
        store.automations.markTriggered(id);
        return [store.runs.add({ automationId: id, details }).id];
      }),
    );
    for (const id of begun) engine.start(id);
  }

  /**
   * The times were reckoned by a clock that was ahead, if there is an earlier one. Else an automation
   * would rest until that time comes.
   */
  function putDueTimesRight(): void {
    const now = clock.now();
    const later = new Date(now.getTime() + CLOCK_SLIP_MS);
    store.atOnce(() => {
      for (const automation of store.automations.scheduled()) {
        const time = timeAfter(automation, later);
        if (time !== null && time < automation.dueAt) {
          store.automations.setDue(automation.id, timeAfter(automation, now));
        }
      }
    });
  }

  function timeAfter({ id, trigger }: Automation, time: Date): string | null {
    if (trigger.type !== "cron") return null;
    try {
      return nextTime(trigger, time)?.toISOString() ?? null;
    } catch (error) {
      log.error(`Automation ${id} can't go on: ${messageOf(error)}`);
      return null;
    }
  }

  return {
    /** Has to be called after what is due first may have changed. */
    look,
    close: () => callOff(),
  };
}
