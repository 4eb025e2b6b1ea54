import type { AgentSession } from "./agent-session.ts";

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
