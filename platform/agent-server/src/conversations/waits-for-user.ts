import type { RecordKeeper } from "./conversation-record.ts";
import type { EventFeed } from "./event-feed.ts";

/** What the user lets one run take or cost. */
const LIMITS = ["MaxBudgetReached", "MaxIterationsReached"];

type HasRecord = Pick<RecordKeeper, "record">;
type HasEvents = Pick<EventFeed, "events">;

/** Whether its last run was stopped by the user, or by a limit that other agents must not get around. */
export function waitsForUser(conversation: HasRecord, feed: HasEvents): boolean {
  return !conversation.record.wasCutShort && wasStopped(conversation, feed);
}

/** The same, or by the end of its server. */
export function wasStopped({ record: { info } }: HasRecord, { events }: HasEvents): boolean {
  if (info.execution_status === "paused") return true;
  if (info.execution_status !== "error") return false;
  const failure = events.findLast((event) => event.kind === "ConversationErrorEvent");
  return failure?.kind === "ConversationErrorEvent" && LIMITS.includes(failure.code);
}
