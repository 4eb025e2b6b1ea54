/*
 * Starts a run by hand: the store records it first, then the engine gets its id. Without an event
 * from the caller, one is made up from the first key of the trigger.
 */
import type { Context } from "./context.ts";
import type { Automation, Trigger } from "./store/automation.ts";
import type { Run } from "./store/run.ts";

/** Runs an automation now, whatever its state. */
export function runNow(
  { store, engine }: Context,
  automation: Automation,
  event: unknown = inventEvent(automation.trigger),
): Run {
  const run = store.atOnce(() => {
    store.automations.markTriggered(automation.id);
    const details = { startedBy: "manual" as const };
    const eventText = event === null ? null : JSON.stringify(event);
    return store.runs.add({ automationId: automation.id, details, eventText });
  });
  // Comes after the store's step, because the engine is given only the id and the run must exist
  // by then.
  engine.start(run.id);
  return run;
}

/** Null for an automation that waits for none. */
function inventEvent(trigger: Trigger): unknown {
  if (trigger.type !== "event") return null;
  // "push, issues" gives "push"; a trigger without keys gives "test".
  const [key = "test"] = eventKeysOf(trigger.on);
  return { type: key, note: "This event was made up to try the automation out." };
}

export const eventKeysOf = (on: string | string[] | null | undefined): string[] =>
  [on ?? []]
    .flat()
    .flatMap((keys) => keys.split(","))
    .map((key) => key.trim())
    .filter(Boolean);
