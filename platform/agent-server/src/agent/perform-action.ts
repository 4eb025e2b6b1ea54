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

/** An action as the history has it. */
type StoredAction = Pick<ActionEvent, "id" | "action" | "tool_name" | "tool_call_id">;

/** Stores the action, asks the user where that is needed, carries it out and stores what came of it. */
export async function performAction(
  session: AgentSession,
  { toolName, action, run, risk, needsConfirmation, event }: PlannedAction,
): Promise<"done" | "refused"> {
  session.signal.throwIfAborted();
  const call = {
    action,
    tool_name: toolName,
    tool_call_id: event?.tool_call?.id ?? newCallId(),
  };
  const { id } = await session.append({
    kind: "ActionEvent",
    source: "agent",
    thought: [],
    thinking_blocks: [],
    ...event,
    ...call,
    security_risk: risk,
  });
  const stored = { id, ...call };
  if (needsConfirmation && !(await askUser(session, stored))) return "refused";
  await carryOut(session, stored, run);
  return "done";
}

/** Gives the user's decision about an action. One that is refused has its end with that. */
export async function askUser(session: AgentSession, stored: StoredAction): Promise<boolean> {
  // Begun first: nobody's answer may come too early.
  const decision = session.waitForConfirmation(stored.id);
  await session.setStatus("waiting_for_confirmation");
  const isAllowed = await untilAborted(session.signal, decision);
  if (isAllowed) await session.setStatus("running");
  else await reject(session, stored, "The user has rejected the action.");
  return isAllowed;
}

export async function carryOut(
  session: AgentSession,
  stored: StoredAction,
  run: PreparedCall["run"],
): Promise<void> {
  const { action, tool_name } = stored;
  const forbidden = await runHooks(session, "pre_tool_use", { tool_name, action });
  if (forbidden) return reject(session, stored, forbidden);

  const observation = await run(session).catch((error: unknown) => {
    session.signal.throwIfAborted();
    return failedObservation(action, error instanceof Error ? error.message : String(error));
  });
  await session.append({ kind: "ObservationEvent", ...answerTo(stored), observation });
  await runHooks(session, "post_tool_use", { tool_name, action, observation });
}

const answerTo = ({ id, tool_name, tool_call_id }: StoredAction) =>
  ({ source: "environment", action_id: id, tool_name, tool_call_id }) as const;

async function reject(
  session: AgentSession,
  stored: StoredAction,
  rejection_reason: string,
): Promise<void> {
  await session.append({ kind: "UserRejectObservation", ...answerTo(stored), rejection_reason });
}

export function findUnfinishedActions(history: readonly ConversationEvent[]): ActionEvent[] {
  const open = new Map<string, ActionEvent>();
  for (const event of history) {
    if (event.kind === "ActionEvent") open.set(event.id, event);
    if ("action_id" in event) open.delete(event.action_id);
  }
  return [...open.values()];
}

/** Gives every action that was cut short, by a crash or a stop, the observation that it lacks. */
export async function closeUnfinishedActions(
  session: Pick<AgentSession, "history" | "append">,
): Promise<void> {
  for (const unfinished of findUnfinishedActions(session.history())) {
    const observation = failedObservation(unfinished.action, "Stopped before there was a result.");
    await session.append({ kind: "ObservationEvent", ...answerTo(unfinished), observation });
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
