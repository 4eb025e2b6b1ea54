import { randomUUID } from "node:crypto";
import type { ConversationEvent, ToolDescription } from "@velquin/agent-server-client";
import type { ModelAccess } from "../models/model-access.ts";
import { asPrompt, type ModelAnswer, type Prompt } from "../models/model-answer.ts";
import type { AgentSession } from "./agent-session.ts";
import { askShortened, isTooLong } from "./ask-shortened.ts";
import { callModel, recordCall } from "./call-model.ts";
import { estimateTokens } from "./estimate-tokens.ts";
import { REHEARSAL_MODEL } from "./rehearsal/rehearsed-reply.ts";
import { tellRetry } from "./speak.ts";
import { toPrompt } from "./to-prompt.ts";
import { transcript } from "./transcript.ts";

/** The newest turns stay: so many events and tokens at most, and this part of the model's window. */
const KEPT_EVENTS = 60;
const KEPT_TOKENS = 20_000;
const KEPT_SHARE = 1 / 8;

const INSTRUCTION = `Summarise this conversation between a user and a software engineer, for the engineer to go on from. Quote the user's requests that are still open word for word. Then tell what was done, which files matter and why, what was found out, what failed, and what comes next. Leave out what no longer matters. Answer with the summary alone, and call no tool.`;

/**
 * Puts a summary in the place of all but the newest turns, as far as the model is concerned. The last one
 * stays in any case, unless nothing is to be kept. False when the model has written no summary.
 */
export async function condense(
  session: AgentSession,
  { window = Infinity, keepsNothing = false } = {},
): Promise<boolean> {
  const tell = () =>
    session
      .history()
      .filter(({ kind }) => kind !== "ConversationStateUpdateEvent" && kind !== "Condensation");
  const told = tell();
  const access = await session.model();
  const room = Math.min(KEPT_TOKENS, KEPT_SHARE * window);
  const cut = keepsNothing ? told.length : findKept(told, room, access?.model ?? null);
  if (cut === 0) return true;
  const summary = access && (await summarise(session, access));
  const id = randomUUID();
  // The user may have said something in the meantime.
  const kept_from = tell()[cut]?.id ?? id;
  // Without a summary nothing is lost: a model that is configured later gets the whole history.
  const condensation = {
    id,
    kind: "Condensation",
    source: "environment",
    ...(summary && { summary, kept_from }),
  } as const;
  await session.append(condensation);
  // The meter shows the agent's last turn; what the next one will hold is less.
  const next = access ? session.history() : told.slice(cut);
  await recordCall(session, "agent", access ?? { model: REHEARSAL_MODEL }, {
    perTurnTokens: estimateTokens(toPrompt(next, access?.model ?? null)),
  });
  return !access || Boolean(summary);
}

/** Where the newest turns begin for which there is room. */
function findKept(events: ConversationEvent[], room: number, model: string | null): number {
  const most = Math.min(KEPT_EVENTS, Math.floor(events.length / 2));
  let kept = findCut(events, events.length);
  while (kept > 0) {
    const earlier = findCut(events, kept - 1);
    const hasRoom =
      events.length - earlier <= most &&
      estimateTokens(toPrompt(events.slice(earlier), model)) <= room;
    if (!hasRoom) break;
    kept = earlier;
  }
  return kept;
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

/**
 * Asks at the end of the very prompt that the agent has been working with, because the endpoint has that
 * one in its cache.
 */
async function summarise(session: AgentSession, access: ModelAccess): Promise<string> {
  const ask = (prompt: Prompt, given?: ToolDescription[]): Promise<ModelAnswer> =>
    callModel(session, access, "condenser", {
      prompt,
      ...(given && { tools: given }),
      onRetry: () => tellRetry(session),
    });
  const history = session.history();
  const tools = history.findLast((event) => event.kind === "SystemPromptEvent")?.tools;
  const prompt = [...toPrompt(history, access.model), ...asPrompt(INSTRUCTION)];
  const answer = await askShortened(prompt, (shorter) => ask(shorter, tools)).catch(
    (error: unknown) => {
      if (!isTooLong(error)) throw error;
    },
  );
  if (answer?.text) return answer.text;
  // Some can't leave the tools alone that they see, and some have written too much themselves.
  const question = asPrompt(`${transcript(history)}\n\n${INSTRUCTION}`);
  return (await askShortened(question, (shorter) => ask(shorter))).text;
}
