/*
 * Carries out one answer of the model. Its parts are split into calls with their thoughts, and
 * each call is planned as an action or as an error. Text is stored as a message if no action was
 * planned, otherwise as the thought of the first action. The calls then run group by group, and a
 * refusal ends the work before the next group. Answers that lead nowhere get a reminder for the
 * model.
 */
import { setImmediate as nextTurn } from "node:timers/promises";
import type {
  ActionEvent,
  AgentErrorEvent,
  ThinkingBlock,
  ToolCall,
} from "@velquin/agent-server-client";
import type { AnswerPart, ModelAnswer } from "../models/model-answer.ts";
import type { AgentSession } from "./agent-session.ts";
import { rateWork } from "./critic.ts";
import { isCallAsText } from "./is-call-as-text.ts";
import { newCallId, performAction, type PlannedAction } from "./perform-action.ts";
import { assessRisk, needsConfirmation } from "./security-risk.ts";
import { remind, say, tell } from "./speak.ts";
import { readCall } from "./tools/describe-tools.ts";
import type { Tool } from "./tools/tool.ts";

const NO_ANSWER =
  "Your last response did not include a function call or a message. Call a tool, or answer the user.";

const CUT_OFF =
  "Your last response was cut off at its output limit. Go on where it ended, and write less at once.";

const CALL_AS_TEXT =
  "Your last response has a call in its text, where nobody carries it out. Call the tool as you did before.";

/** Of one answer. No model means more, and each of them is stored and shown. */
const MAX_CALLS = 100;

const tooManyCalls = (count: number) =>
  `Your last response has ${count} calls. Only the first ${MAX_CALLS} were carried out, and the others are not done. Call fewer tools at once.`;

type WrittenCall = Pick<ActionEvent, "thinking_blocks"> & { tool_call: ToolCall };
type RefusedCall = WrittenCall & Pick<AgentErrorEvent, "tool_name" | "tool_call_id" | "error">;
/**
 * The two kinds are told apart by `"action" in call`, so a refused call must never have that
 * field.
 */
type PlannedCall = (PlannedAction & Pick<Tool, "runsAlone">) | RefusedCall;

type Answer = Pick<ModelAnswer, "parts" | "text" | "reasoning" | "isCutOff">;

/**
 * Turns an answer of the model into events and deeds. The first event takes over the id under which
 * the answer was streamed. `model` is null when it was only rehearsed.
 */
export async function applyAnswer(
  session: AgentSession,
  tools: readonly Tool[],
  { parts, text, reasoning, isCutOff }: Answer,
  { streamId, model }: { streamId: string; model: string | null },
): Promise<"done" | "refused"> {
  // `splice` hands the id out once. Later claims give undefined, which adds nothing when spread,
  // so those events get ids of their own.
  const unclaimed = [{ id: streamId }];
  const claimId = () => unclaimed.splice(0)[0];

  const places = parts.flatMap(({ type }, index) => (type === "call" ? [index] : []));
  // `places[MAX_CALLS]` is the position of call 101, where the parts are cut. With 100 calls or
  // fewer it is undefined, and `slice` keeps them all.
  const written = readCalls(parts.slice(0, places[MAX_CALLS]), model, session.mask().hide);
  // Only the last call of the answer can have been cut off in the middle. The index is compared
  // with the full count, so none is marked when that last call was dropped.
  const calls = written.calls.map((call, index) =>
    planCall(session, tools, call, { isCutOff: isCutOff && index === places.length - 1 }),
  );
  const firstAction = calls.find((call) => "action" in call);
  if (text && !firstAction) {
    const rating = await rateWork(session, text, { isClosing: calls.length === 0 });
    // What the first call wants back stays with it.
    const before = written.calls[0]?.thinking_blocks ?? written.rest;
    // `splice` moves the blocks out of the call's own array, so they aren't stored twice. From
    // thinking, text, call the message takes the first two and the call keeps its own block; with
    // only a call block, -1 + 1 = 0 are taken.
    const thinking_blocks = before.splice(
      0,
      before.findLastIndex(({ type }) => type !== "call") + 1,
    );
    await say(session, "agent", { ...claimId(), text, reasoning, thinking_blocks, ...rating });
  }
  if (calls.length === 0 && isCutOff) await remind(session, CUT_OFF, claimId());
  else if (calls.length === 0 && !text) await tell(session, NO_ANSWER, claimId());
  else if (isCallAsText({ parts, text })) await remind(session, CALL_AS_TEXT);
  // The calls of a group wait on one chain, so they start in their order, each a turn of the event
  // loop after the one before. The first in line thereby claims the stream's id, if no message or
  // reminder has.
  let turn: Promise<unknown> = Promise.resolve();
  const take = async (call: PlannedCall) => {
    // Between any two, the other conversations have theirs.
    await (turn = turn.then(() => nextTurn()));
    const id = claimId();
    // A refused call is stored as an error for the model and counts as done, so the calls after it
    // still run.
    if (!("action" in call)) {
      const about = {
        kind: "AgentErrorEvent",
        source: "agent",
        llm_response_id: streamId,
      } as const;
      await session.append({ ...id, ...about, ...call });
      return "done";
    }
    // Text and reasoning belong to the whole answer, so only its first action carries them.
    const words = call === firstAction && {
      ...(text && { thought: [{ type: "text" as const, text }] }),
      ...(reasoning && { reasoning_content: reasoning }),
    };
    const rating = await rateWork(session, `${text}\n${JSON.stringify(call.action)}`, {
      isClosing: call.action.kind === "FinishAction",
    });
    const event = { ...id, ...call.event, ...words, ...rating, llm_response_id: streamId };
    return performAction(session, { ...call, event });
  };
  for (const group of groupCalls(calls, session.profile?.tool_concurrency_limit ?? 1)) {
    // Waits for the whole group even if one call fails, so that none of them is still running when
    // the error is thrown.
    const outcomes = await Promise.allSettled(group.map(take));
    for (const outcome of outcomes) {
      if (outcome.status === "rejected") throw outcome.reason;
      if (outcome.value === "refused") return "refused";
    }
  }
  if (places.length > MAX_CALLS) await remind(session, tooManyCalls(places.length));
  return "done";
}

/** Puts calls together that may be carried out at once, at most so many. */
function groupCalls(calls: PlannedCall[], limit: number): PlannedCall[][] {
  // Calls that run alone or wait for the user share no group. With a limit of 3 and C such a call,
  // A, B, C, D become [A, B], [C], [D]. Refused calls may join others.
  const mustBeAlone = (call: PlannedCall) =>
    "runsAlone" in call && (call.runsAlone || call.needsConfirmation);
  const groups: PlannedCall[][] = [];
  for (const call of calls) {
    const group = groups.at(-1);
    const joins = group && group.length < limit && !mustBeAlone(call) && !group.some(mustBeAlone);
    if (joins) group.push(call);
    else groups.push([call]);
  }
  return groups;
}

/** The calls, each with the thoughts before it, and what came after the last one. */
function readCalls(
  parts: readonly AnswerPart[],
  model: string | null,
  hide: (text: string) => string,
): { calls: WrittenCall[]; rest: ThinkingBlock[] } {
  const calls: WrittenCall[] = [];
  let rest: ThinkingBlock[] = [];
  let hasWords = false;
  for (const [index, part] of parts.entries()) {
    // All words stand together, where the first of them stood.
    if (part.type === "text" && hasWords) continue;
    if (part.type === "text") hasWords = true;
    const json = JSON.stringify(part);
    const { metadata } = part;
    const about = {
      ...(model && { model }),
      // What is signed is void once a secret was hidden in it.
      ...(metadata && hide(json) === json && { provider_metadata: metadata }),
    };
    // Thoughts are kept with their text. Other parts leave only their type, to hold their place
    // among the thoughts, and only if they have metadata or are text with a thought still to come.
    if (part.type === "reasoning") rest.push({ ...about, type: "thinking", thinking: part.text });
    else if (metadata || isBeforeThought(parts, index)) rest.push({ ...about, type: part.type });
    if (part.type !== "call") continue;
    const { name, arguments: input } = part;
    const tool_call = {
      id: newCallId(),
      type: "function",
      function: { name, arguments: input },
    } as const;
    calls.push({ tool_call, thinking_blocks: rest });
    // Needs a new array, because the old one now belongs to the call.
    rest = [];
  }
  return { calls, rest };
}

/**
 * True for text in text, reasoning; false in reasoning, text, where no thought follows.
 */
const isBeforeThought = (parts: readonly AnswerPart[], index: number) =>
  parts[index]?.type === "text" && parts.slice(index).some((part) => part.type === "reasoning");

function planCall(
  session: AgentSession,
  tools: readonly Tool[],
  written: WrittenCall,
  { isCutOff }: { isCutOff: boolean },
): PlannedCall {
  const { name, arguments: input } = written.tool_call.function;
  // Whatever throws here, from an unknown tool to input that can't be read, becomes the error of
  // this one call and leaves the others as planned.
  try {
    const tool = tools.find((candidate) => candidate.name === name);
    if (!tool) throw new Error(`There is no tool "${name}".`);
    const { summary, security_risk, input: given } = readCall(tool, input);
    const prepared = tool.prepare(given);
    const risk = assessRisk(session, prepared.action, security_risk);
    return {
      ...prepared,
      toolName: name,
      runsAlone: tool.runsAlone,
      risk,
      needsConfirmation: !tool.harmless && needsConfirmation(session.request, risk),
      event: { ...written, ...(summary && { summary }) },
    };
  } catch (error) {
    // For a call that was cut off, this reason gives way to advice to write less, since the broken
    // input is only a consequence.
    const reason = error instanceof Error ? error.message : String(error);
    return {
      ...written,
      tool_name: name,
      tool_call_id: written.tool_call.id,
      error: isCutOff
        ? "Your response was cut off at its output limit in the middle of this call. Write less at once, such as a long file in several steps."
        : reason,
    };
  }
}
