import type { AgentErrorEvent, ToolCall } from "@velquin/agent-server-client";
import type { AgentSession } from "./agent-session.ts";
import type { ChatAnswer } from "./chat-model.ts";
import { rateWork } from "./critic.ts";
import { newCallId, performAction, type PlannedAction } from "./perform-action.ts";
import { assessRisk, needsConfirmation } from "./security-risk.ts";
import { say, tell } from "./speak.ts";
import { readCall } from "./tools/describe-tools.ts";
import type { Tool } from "./tools/tool.ts";

const NO_ANSWER =
  "Your last response did not include a function call or a message. Call a tool, or answer the user.";

type RefusedCall = Pick<AgentErrorEvent, "tool_name" | "tool_call_id" | "error">;
type PlannedCall = (PlannedAction & Pick<Tool, "runsAlone">) | RefusedCall;

/**
 * Turns an answer of the model into events and deeds. The first event takes over the id under which
 * the answer was streamed.
 */
export async function applyAnswer(
  session: AgentSession,
  tools: readonly Tool[],
  { text, reasoning, toolCalls }: Omit<ChatAnswer, "usage">,
  streamId: string,
): Promise<"done" | "refused"> {
  const unclaimed = [{ id: streamId }];
  const claimId = () => unclaimed.splice(0)[0];

  const calls = toolCalls.map((call) => planCall(session, tools, call));
  const firstAction = calls.find((call) => "action" in call);
  if (text && !firstAction) {
    const rating = await rateWork(session, text, { isClosing: calls.length === 0 });
    await say(session, "agent", { ...claimId(), text, reasoning, ...rating });
  }
  if (!text && calls.length === 0) {
    await tell(session, NO_ANSWER, claimId());
  }
  const take = async (call: PlannedCall) => {
    const id = claimId();
    if (!("action" in call)) {
      await session.append({ ...id, kind: "AgentErrorEvent", source: "agent", ...call });
      return "done";
    }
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
    const outcomes = await Promise.allSettled(group.map(take));
    for (const outcome of outcomes) {
      if (outcome.status === "rejected") throw outcome.reason;
      if (outcome.value === "refused") return "refused";
    }
  }
  return "done";
}

/** Puts calls together that may be carried out at once, at most so many. */
function groupCalls(calls: PlannedCall[], limit: number): PlannedCall[][] {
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

function planCall(session: AgentSession, tools: readonly Tool[], call: ToolCall): PlannedCall {
  const { name } = call.function;
  try {
    const tool = tools.find((candidate) => candidate.name === name);
    if (!tool) throw new Error(`There is no tool "${name}".`);
    const { summary, security_risk, input } = readCall(tool, call.function.arguments);
    const prepared = tool.prepare(input);
    const risk = assessRisk(session, prepared.action, security_risk);
    return {
      ...prepared,
      toolName: name,
      runsAlone: tool.runsAlone,
      risk,
      needsConfirmation: !tool.harmless && needsConfirmation(session.request, risk),
      ...(summary && { event: { summary } }),
    };
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error);
    return { tool_name: name, tool_call_id: newCallId(), error: reason };
  }
}
