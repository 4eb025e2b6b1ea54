import type { ConversationEvent } from "@velquin/agent-server-client";
import type { AgentSession } from "./agent-session.ts";
import { messageText } from "./message-text.ts";
import { isReminder, remind } from "./speak.ts";

/** How often the agent may do the same again, with the same outcome, before it is told. */
const REPEATS = 4;

const HINT =
  "Your last steps were the same, with the same outcome. To wait for something, run one command that ends when it is there, with a long enough timeout. If something fails, find out why, or ask the user. The work ends if you go on like this.";

/**
 * Tells whether the newest steps since the last word of the user are one or two, over and over. At
 * half the way the agent hears of it: it may just be waiting.
 */
export async function isStuck(session: Pick<AgentSession, "history" | "append">): Promise<boolean> {
  const history = session.history();
  const start = history.findLastIndex(
    (event) => event.kind === "MessageEvent" && event.source === "user",
  );
  const events = history.slice(start + 1);
  // Asked before each step, so only the steps that count are made into texts.
  const steps = events.filter(isStep).slice(-4 * REPEATS);
  const texts = steps.map((step) => describe(step, events));
  const first = steps[findRepetition(texts, REPEATS) ?? -1];
  if (!first) return false;
  if (findRepetition(texts, 2 * REPEATS) !== null) return true;
  const isTold = events.slice(events.indexOf(first)).some(isHint);
  if (!isTold) await remind(session, HINT);
  return false;
}

const isHint = (event: ConversationEvent) => isReminder(event) && messageText(event).endsWith(HINT);

function isStep(event: ConversationEvent): boolean {
  if (event.kind === "MessageEvent") return !isHint(event);
  return event.kind === "ObservationEvent" || event.kind === "AgentErrorEvent";
}

function describe(step: ConversationEvent, events: readonly ConversationEvent[]): string {
  if (step.kind === "MessageEvent") return step.llm_message.role;
  if (step.kind !== "ObservationEvent") return "error" in step ? String(step.error) : step.kind;
  const action = events.findLast(({ id }) => id === step.action_id);
  const input = action?.kind === "ActionEvent" && action.action;
  return JSON.stringify([input, step.observation.content]);
}

/** Where the last so many rounds begin, each of one or two steps, if they are all the same. */
function findRepetition(steps: readonly string[], rounds: number): number | null {
  for (const length of [1, 2]) {
    const start = steps.length - rounds * length;
    const isSame = (step: string, index: number) => step === steps[start + (index % length)];
    if (start >= 0 && steps.slice(start).every(isSame)) return start;
  }
  return null;
}
