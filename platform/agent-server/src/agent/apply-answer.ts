import type { AgentErrorEvent, ToolCall } from "@velquin/agent-server-client";
import type { AgentSession } from "./agent-session.ts";
import type { ChatAnswer } from "./chat-model.ts";
import { performAction, type PlannedAction } from "./perform-action.ts";
import { assessRisk, needsConfirmation } from "./security-risk.ts";
import { say, tell } from "./speak.ts";
import { CallInput } from "./tools/describe-tools.ts";
import type { Tool } from "./tools/tool.ts";

const NO_ANSWER =
  "Your last response did not include a function call or a message. Call a tool, or answer the user.";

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
  if (text && !firstAction) await say(session, "agent", { ...claimId(), text, reasoning });
  if (!text && calls.length === 0) {
    await tell(session, NO_ANSWER, claimId());
  }
  for (const call of calls) {
    if (!("action" in call)) {
      await session.append({ ...claimId(), kind: "AgentErrorEvent", source: "agent", ...call });
      continue;
    }
    const words = call === firstAction && {
      ...(text && { thought: [{ type: "text" as const, text }] }),
      ...(reasoning && { reasoning_content: reasoning }),
    };
    const event = { ...claimId(), ...call.event, ...words, llm_response_id: streamId };
    if ((await performAction(session, { ...call, event })) === "refused") return "refused";
  }
  return "done";
}

function planCall(
  { request }: AgentSession,
  tools: readonly Tool[],
  call: ToolCall,
): PlannedAction | Pick<AgentErrorEvent, "tool_name" | "tool_call_id" | "error"> {
  const { name } = call.function;
  try {
    const tool = tools.find((candidate) => candidate.name === name);
    if (!tool) throw new Error(`There is no tool "${name}".`);
    const { summary, security_risk, ...input } = CallInput.parse(
      JSON.parse(call.function.arguments || "{}"),
    );
    const prepared = tool.prepare(input);
    const risk = assessRisk(request, prepared.action, security_risk);
    return {
      ...prepared,
      toolName: name,
      risk,
      needsConfirmation: !tool.harmless && needsConfirmation(request, risk),
      ...(summary && { event: { summary } }),
    };
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error);
    return { tool_name: name, tool_call_id: call.id, error: reason };
  }
}
