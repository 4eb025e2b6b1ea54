import type { RecordKeeper } from "./conversation-record.ts";
import type { EventFeed } from "./event-feed.ts";

/** What the user lets one run take or cost. */
const LIMITS = ["MaxBudgetReached", "MaxIterationsReached"];

/** Whether its last run was stopped by the user, or by a limit that other agents must not get around. */
export function waitsForUser(
  { record: { info, wasCutShort = false } }: Pick<RecordKeeper, "record">,
  { events }: Pick<EventFeed, "events">,
): boolean {
  if (info.execution_status === "paused") return !wasCutShort;
  if (info.execution_status !== "error") return false;
  const failure = events.findLast((event) => event.kind === "ConversationErrorEvent");
  return failure?.kind === "ConversationErrorEvent" && LIMITS.includes(failure.code);
}
