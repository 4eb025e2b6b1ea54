import { randomUUID } from "node:crypto";
import type { ActionEvent, ConversationEvent, SecurityRisk } from "@velquin/agent-server-client";
import type { AgentSession } from "./agent-session.ts";
import { runHooks } from "./run-hooks.ts";
import { failedObservation, type PreparedCall } from "./tools/tool.ts";

export type PlannedAction = PreparedCall & {
  toolName: string;
  risk: SecurityRisk;
  needsConfirmation: boolean;
  /** What the event tells besides: the words before the call, its summary, the answer it is from. */
  event?: Partial<ActionEvent>;
};

/** Endpoints number their calls anew in each answer, or take no ids but such of nine characters. */
export const newCallId = (): string => randomUUID().replaceAll("-", "").slice(0, 9);

/** Stores the action, asks the user where that is needed, carries it out and stores what came of it. */
export async function performAction(
  session: AgentSession,
  { toolName, action, run, risk, needsConfirmation, event }: PlannedAction,
): Promise<"done" | "refused"> {
  session.signal.throwIfAborted();
  const callId = newCallId();
  const { id } = await session.append({
    kind: "ActionEvent",
    source: "agent",
    thought: [],
    thinking_blocks: [],
    ...event,
    action,
    tool_name: toolName,
    tool_call_id: callId,
    security_risk: risk,
  });
  const answer = {
    source: "environment",
    action_id: id,
    tool_name: toolName,
    tool_call_id: callId,
  } as const;
  const reject = (rejection_reason: string) =>
    session.append({ kind: "UserRejectObservation", ...answer, rejection_reason });

  if (needsConfirmation) {
    await session.setStatus("waiting_for_confirmation");
    if (!(await untilAborted(session.signal, session.waitForConfirmation()))) {
      await reject("The user has rejected the action.");
      return "refused";
    }
    await session.setStatus("running");
  }
  const forbidden = await runHooks(session, "pre_tool_use", { tool_name: toolName, action });
  if (forbidden) {
    await reject(forbidden);
    return "done";
  }

  const observation = await run(session).catch((error: unknown) => {
    session.signal.throwIfAborted();
    return failedObservation(action, error instanceof Error ? error.message : String(error));
  });
  await session.append({ kind: "ObservationEvent", ...answer, observation });
  await runHooks(session, "post_tool_use", { tool_name: toolName, action, observation });
  return "done";
}

/** Gives every action that was cut short, by a crash or a stop, the observation that it lacks. */
export async function closeUnfinishedActions(session: AgentSession): Promise<void> {
  const open = new Map<string, Extract<ConversationEvent, { kind: "ActionEvent" }>>();
  for (const event of session.history()) {
    if (event.kind === "ActionEvent") open.set(event.id, event);
    if ("action_id" in event) open.delete(event.action_id);
  }
  for (const { id, action, tool_name, tool_call_id } of open.values()) {
    await session.append({
      kind: "ObservationEvent",
      source: "environment",
      action_id: id,
      tool_name,
      tool_call_id,
      observation: failedObservation(action, "Stopped before there was a result."),
    });
  }
}

export function untilAborted<Value>(signal: AbortSignal, value: Promise<Value>): Promise<Value> {
  return new Promise((resolve, reject) => {
    const stop = () => reject(signal.reason);
    if (signal.aborted) return stop();
    signal.addEventListener("abort", stop, { once: true });
    value.then(resolve, reject).finally(() => signal.removeEventListener("abort", stop));
  });
}
