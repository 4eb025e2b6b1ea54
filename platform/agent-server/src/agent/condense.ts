import type { ConversationEvent } from "@velquin/agent-server-client";
import type { ModelAccess } from "../models/model-access.ts";
import type { AgentSession } from "./agent-session.ts";
import { callModel, recordCall } from "./call-model.ts";
import { estimateTokens } from "./chat-model.ts";
import { REHEARSAL_MODEL } from "./rehearsal/rehearsed-reply.ts";
import { tellRetry } from "./speak.ts";
import { toChatMessages } from "./to-chat-messages.ts";
import { transcript } from "./transcript.ts";

/** So many of the newest events stay as they are. */
const KEPT_EVENTS = 10;

const INSTRUCTION = `Summarise this conversation between a user and a software engineer, for the engineer to go on from. Quote the user's requests that are still open word for word. Then tell what was done, which files matter and why, what was found out, what failed, and what comes next. Leave out what no longer matters.`;

/** Puts a summary in the place of all but the newest events, as far as the model is concerned. */
export async function condense(session: AgentSession): Promise<void> {
  const told = session.history().filter((event) => event.kind !== "ConversationStateUpdateEvent");
  const cut = findCut(told, told.length - Math.min(KEPT_EVENTS, Math.floor(told.length / 2)));
  const firstKept = told[cut];
  if (!firstKept || cut === 0) return;
  const access = await session.model();
  const summary = access && (await summarise(session, access, transcript(told.slice(0, cut))));
  // Without a summary nothing is lost: a model that is configured later gets the whole history.
  const condensation = {
    kind: "Condensation",
    source: "environment",
    ...(summary && { summary, kept_from: firstKept.id }),
  } as const;
  await session.append(condensation);
  // The meter shows the agent's last turn; what the next one will hold is less.
  const next = access ? session.history() : told.slice(cut);
  await recordCall(session, "agent", access?.model ?? REHEARSAL_MODEL, {
    perTurnTokens: estimateTokens(toChatMessages(next)),
  });
}

/**
 * The nearest place before `wanted`, else after it, that lies between two turns. An answer of the
 * model, its calls and their results belong together: a result without its call would be lost.
 */
export function findCut(events: readonly ConversationEvent[], wanted: number): number {
  const answered = new Set(
    events.flatMap((event) => ("action_id" in event ? [event.action_id] : [])),
  );
  const turns = new Map<string, string>();
  const ends = new Map<string, number>();
  events.forEach((event, place) => {
    const isAction = event.kind === "ActionEvent";
    if (isAction) turns.set(event.id, event.llm_response_id ?? event.id);
    const turn = turns.get("action_id" in event ? event.action_id : event.id);
    // A turn also has the result that is still to come.
    const last = isAction && !answered.has(event.id) ? Infinity : place;
    if (turn) ends.set(turn, Math.max(ends.get(turn) ?? 0, last));
  });

  let cut = 0;
  let end = -1;
  events.forEach((event, place) => {
    if (place > end && (place <= wanted || cut === 0)) cut = place;
    end = Math.max(end, ends.get(turns.get(event.id) ?? "") ?? place);
  });
  return cut;
}

async function summarise(
  session: AgentSession,
  access: ModelAccess,
  conversation: string,
): Promise<string> {
  const { text } = await callModel(session, access, "condenser", {
    messages: [{ role: "user", content: `${conversation}\n\n${INSTRUCTION}` }],
    onRetry: () => tellRetry(session),
  });
  return text;
}
