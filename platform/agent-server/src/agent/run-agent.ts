import type { ExecutionStatus } from "@velquin/agent-server-client";
import type { AgentSession, RunAgent } from "./agent-session.ts";
import { AgentFailure } from "../agent-failure.ts";
import { lacksOutcome, TELL_OUTCOME } from "./automation-run.ts";
import { findCriticism } from "./critic.ts";
import { leavesWork } from "./leaves-work.ts";
import { closeUnfinishedActions } from "./perform-action.ts";
import { runHooks } from "./run-hooks.ts";
import { remind, tell } from "./speak.ts";
import { stepsOf } from "./take-step.ts";
import { takeUpQuestion } from "./take-up-question.ts";
import { tellEndedPrograms } from "./tell-ended-programs.ts";

/** A hook that never lets the agent stop would keep it working for ever. */
const MAX_STOP_OBJECTIONS = 3;

export const runAgent: RunAgent = async (session) => {
  const status = await workThrough(session);
  if (!session.signal.aborted) await session.setStatus(status);
};

/** Works until nothing is left to do, and tells how that ended. */
export async function workThrough(session: AgentSession): Promise<ExecutionStatus> {
  try {
    if ((await takeUpQuestion(session)) === "refused") return "idle";
    await closeUnfinishedActions(session);
    const hasBegun = session
      .history()
      .some((event) => event.source === "agent" && event.kind !== "SystemPromptEvent");
    if (!hasBegun) await runHooks(session, "session_start");
    return await (session.workExternally ?? takeSteps)(session);
  } catch (error) {
    return endWith(session, error);
  }
}

/** Tells the user of a failure, and gives the status that the conversation has then. */
export async function endWith(session: AgentSession, error: unknown): Promise<ExecutionStatus> {
  if (session.signal.aborted) return "paused";
  const { code, detail } =
    error instanceof AgentFailure
      ? error
      : { code: "AgentError", detail: error instanceof Error ? error.message : String(error) };
  await session.append({ kind: "ConversationErrorEvent", source: "environment", detail, code });
  return "error";
}

async function takeSteps(session: AgentSession): Promise<ExecutionStatus> {
  if (leavesWork(session.history())) await tellEndedPrograms(session);
  const takeStep = await stepsOf(session);
  const maxSteps = session.request.max_iterations;
  let stopObjections = 0;
  let refinements = 0;
  let known = session.history().length;
  for (let steps = 0; ; steps += 1) {
    session.signal.throwIfAborted();
    const history = session.history();
    // Words that came while the closing message was written stand before it.
    const wasToldMore = history
      .slice(known)
      .some((event) => event.kind === "MessageEvent" && event.source === "user");
    const isDone = !leavesWork(history) && !wasToldMore;
    if (isDone && (await lacksOutcome(session))) {
      await remind(session, TELL_OUTCOME);
    } else if (isDone) {
      const criticism = findCriticism(session, history, refinements + 1);
      const objection =
        !criticism && stopObjections < MAX_STOP_OBJECTIONS ? await runHooks(session, "stop") : null;
      if (criticism) {
        refinements += 1;
        await tell(session, criticism);
      } else if (objection) {
        stopObjections += 1;
        await tell(session, `[Stop hook feedback] ${objection}`);
      } else {
        return "finished";
      }
    }
    if (steps === maxSteps) {
      throw new AgentFailure(
        "MaxIterationsReached",
        `The agent has taken ${maxSteps} steps, the most that one run may have. Send a message to go on.`,
      );
    }
    known = session.history().length;
    const status = await takeStep();
    if (status) return status;
  }
}
