import type { ExecutionStatus } from "@velquin/agent-server-client";
import { z } from "zod";
import type { ModelAccess } from "../models/model-access.ts";
import type { AgentSession } from "./agent-session.ts";
import { applyAnswer } from "./apply-answer.ts";
import { callModel, contextWindowOf } from "./call-model.ts";
import { AgentFailure, estimateTokens, type ChatMessage } from "./chat-model.ts";
import { condense } from "./condense.ts";
import { isStuck } from "./is-stuck.ts";
import { openAnswerStream } from "./open-answer-stream.ts";
import { takeRehearsalStep } from "./rehearsal/take-rehearsal-step.ts";
import { tellNewTools } from "./system-prompt.ts";
import { toChatMessages } from "./to-chat-messages.ts";
import { describeTools } from "./tools/describe-tools.ts";
import { mcpTools } from "./tools/mcp-tools.ts";
import { toolsFor } from "./tools/tools-for.ts";

/** A condensed history must be well below it. */
const SMALLEST_MAX_SIZE = 30;
const USUAL_CONTEXT_WINDOW = 128_000;

/**
 * Gives the function that takes one step of a run: an answer of the model and what it asks for. The
 * function gives null when the run goes on, else the status with which it ends.
 */
export async function stepsOf(
  session: AgentSession,
): Promise<() => Promise<ExecutionStatus | null>> {
  const { request } = session;
  const own = await toolsFor(session);
  let cost = 0;

  return async () => {
    // Asked each time, because the user may add a server in the middle of a run.
    const tools = [...own, ...(await mcpTools(session, own))];
    await tellNewTools(session, tools);
    // The same holds for the model.
    const access = await session.model();
    if (!access) return takeRehearsalStep(session, tools);
    if (request.stuck_detection && isStuck(session.history())) return "stuck";
    if (request.max_budget_per_run && cost >= request.max_budget_per_run) {
      throw new AgentFailure(
        "MaxBudgetReached",
        `This run has used up its budget of $${request.max_budget_per_run}. Send a message to go on.`,
      );
    }

    const messages = await fittingMessages(session, access);
    const stream = openAnswerStream(session);
    const answer = await callModel(session, access, "agent", {
      messages,
      tools: describeTools(tools, request),
      onDelta: stream.add,
      onRetry: stream.restart,
    }).catch(async (error: unknown) => {
      await stream.breakOff();
      throw error;
    });
    cost += answer.usage.cost;
    return (await applyAnswer(session, tools, answer, stream.id)) === "refused" ? "idle" : null;
  };
}

async function fittingMessages(session: AgentSession, access: ModelAccess): Promise<ChatMessage[]> {
  let messages = toChatMessages(session.history());
  const maxMessages = maxSizeOf(session);
  const limit = 0.8 * (contextWindowOf(access.model) || USUAL_CONTEXT_WINDOW);
  const isTooLong = messages.length > maxMessages || estimateTokens(messages) > limit;
  if (maxMessages < Infinity && isTooLong) {
    await condense(session);
    messages = toChatMessages(session.history());
  }
  // Words that came while the last answer was written stand before it, and would be overlooked.
  const unanswered = messages.at(-1)?.role === "assistant" && messages.findLast(isFromUser);
  return unanswered ? [...messages, unanswered] : messages;
}

const Condenser = z.object({
  enabled: z.boolean().catch(true),
  condenser_kind: z.string().optional().catch(undefined),
  max_size: z.number().catch(240),
});

/** So many messages may be told before they are condensed: never, where the profile wants it so. */
function maxSizeOf({ request, profile }: AgentSession): number {
  const given = "agent" in request ? request.agent.condenser : profile?.condenser;
  const { enabled, condenser_kind, max_size } = Condenser.parse(given ?? {});
  return enabled && condenser_kind !== "no_op" ? Math.max(max_size, SMALLEST_MAX_SIZE) : Infinity;
}

function isFromUser({ role }: ChatMessage): boolean {
  return role === "user";
}
