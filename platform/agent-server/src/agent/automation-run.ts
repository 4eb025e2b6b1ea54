import type { AgentSession } from "./agent-session.ts";
import { messageText } from "./message-text.ts";
import { isReminder } from "./speak.ts";

/** By these the page, too, finds the conversations that no user has begun. */
const AUTOMATION_TAGS = ["automationtrigger", "automationid", "automationname", "automationrunid"];

type HasRequest = Pick<AgentSession, "request">;

/** Tells whether the conversation was begun by an automation. */
export const isAutomationRun = ({ request: { tags } }: HasRequest): boolean =>
  AUTOMATION_TAGS.some((key) => key in tags && tags[key as keyof typeof tags]);

/** What an agent has to know that nobody watches. */
export const describeAutomation = (session: HasRequest): string | null =>
  isAutomationRun(session)
    ? "An automation has begun this conversation, and nobody follows it while you work. Where something is open, choose the sensible way. End with the tool finish: its status tells the user at a glance whether they have to see to anything, so call nothing a success that isn't."
    : null;

export const TELL_OUTCOME =
  "You have ended without telling how the work went. Call the tool finish with its status, and sum it up there in one sentence.";

/**
 * Many models end with a few words. Whether these tell of a success, nobody could see at a glance, so the
 * agent is asked for it once.
 */
export async function lacksOutcome(session: AgentSession): Promise<boolean> {
  if (!isAutomationRun(session)) return false;
  const isTold = session
    .history()
    .some((event) =>
      event.kind === "ActionEvent"
        ? /^(Finish|AskUser)Action$/.test(event.action.kind)
        : isReminder(event) && messageText(event).endsWith(TELL_OUTCOME),
    );
  // A rehearsal has nothing to tell but what it was told.
  return !isTold && (await session.model()) !== null;
}
