/*
 * Turns the updates of an agent into events of the session, and answers its requests for
 * permission. Both go through one queue, so events are written in the order of their arrival and
 * wait while the user decides. Text gathers in an open answer, which is ended before a tool call,
 * a plan or a question to the user is written. The first error stops the recording and asks the
 * agent to end; close, called after the turn, throws it again.
 */
import type {
  ContentBlock,
  PlanEntry,
  RequestPermissionRequest,
  RequestPermissionResponse,
  SessionUpdate,
  UsageUpdate,
} from "@agentclientprotocol/sdk";
import type { SecurityRisk } from "@velquin/agent-server-client";
import { isRecord } from "../../../server-kit/src/json/is-record.ts";
import type { AgentSession } from "../agent/agent-session.ts";
import { AgentFailure } from "../agent-failure.ts";
import { MAX_ANSWER_LENGTH } from "../models/model-answer.ts";
import { openAnswerStream } from "../agent/open-answer-stream.ts";
import { performAction, untilAborted } from "../agent/perform-action.ts";
import { assessRisk, isOutside, needsConfirmation } from "../agent/security-risk.ts";
import { taskTracker } from "../agent/tools/task-tracker.ts";
import { shorten, type ToolCalls } from "./tool-calls.ts";

type TurnOptions = {
  calls: ToolCalls;
  onUsage: (usage: UsageUpdate) => Promise<void>;
  /** The user has refused something, or the turn can't be recorded. The agent has to stop. */
  onEnd: () => void;
};

/** What an agent does in such a call is known without its command. */
const TELLING_KINDS = new Set(["read", "edit", "search", "think", "fetch"]);

/**
 * From the status names of the protocol to those of the task tracker.
 */
const TASK_STATUS = { pending: "todo", in_progress: "in_progress", completed: "done" } as const;

/** Writes down what an agent does in one turn, in its order. */
export function recordTurn(session: AgentSession, { calls, onUsage, onEnd }: TurnOptions) {
  // The answer being written, or null between answers. Its length counts text and reasoning
  // together.
  let answer: {
    stream: ReturnType<typeof openAnswerStream>;
    messageId: unknown;
    length: number;
  } | null = null;
  // The last plan shown, as JSON, to tell a repeated plan from a changed one.
  let plan = "";
  let isRefused = false;
  let failure: unknown = null;

  // One after the other. While the user decides about a call, nothing else may take its place.
  let queue: Promise<unknown> = Promise.resolve();
  // The returned promise may reject, but the queue itself doesn't, so later work still gets its
  // turn. The first error is kept, as those after it may be mere consequences.
  function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const done = queue.then(work);
    queue = done.catch((error: unknown) => {
      failure ??= error;
      onEnd();
    });
    return done;
  }

  async function endAnswer(): Promise<void> {
    const { stream } = answer ?? {};
    // Cleared before the wait, so that an answer whose end fails is not ended a second time by
    // close.
    answer = null;
    await stream?.finish();
  }

  async function write(kind: "text" | "reasoning", content: ContentBlock, messageId: unknown) {
    // A new message id begins a new answer. Chunks without an id all compare as undefined, and
    // stay together until something else ends the answer.
    if (answer && answer.messageId !== messageId) await endAnswer();
    answer ??= { stream: openAnswerStream(session), messageId, length: 0 };
    if (content.type !== "text" || !content.text) return;
    answer.length += content.text.length;
    // A limit for agents that don't stop talking: the error reaches the queue, which calls onEnd.
    if (answer.length > MAX_ANSWER_LENGTH) {
      throw new AgentFailure(
        "ACPPromptError",
        "The agent has said far more than an answer, and was stopped.",
      );
    }
    answer.stream.add(kind, content.text);
  }

  async function showPlan(entries: PlanEntry[]): Promise<void> {
    const tasks = entries.map(({ content, status }) => ({
      title: content,
      status: TASK_STATUS[status],
    }));
    // Agents may send the whole plan again without a change; that would add an event and cut the
    // answer in two.
    if (JSON.stringify(tasks) === plan) return;
    plan = JSON.stringify(tasks);
    await endAnswer();
    await performAction(session, {
      ...taskTracker.prepare({ command: "plan", task_list: tasks }),
      toolName: taskTracker.name,
      risk: "LOW",
      needsConfirmation: false,
    });
  }

  async function take(update: SessionUpdate): Promise<void> {
    // What still arrives after a failure is dropped, so that the record has no gap in its middle.
    if (failure) return;
    switch (update.sessionUpdate) {
      case "agent_message_chunk":
        return write("text", update.content, update.messageId);
      case "agent_thought_chunk":
        return write("reasoning", update.content, update.messageId);
      case "tool_call":
      case "tool_call_update": {
        // Not every update makes an event; without one the open answer goes on.
        const event = calls.take(update, { begins: update.sessionUpdate === "tool_call" });
        if (!event) return;
        await endAnswer();
        await session.append(shorten(event, session.mask()));
        return;
      }
      case "plan":
        return showPlan(update.entries);
      case "usage_update":
        return onUsage(update);
    }
  }

  function riskOf(call: ReturnType<ToolCalls["ask"]>, locations: unknown[]): SecurityRisk {
    const isFar = (place: unknown) =>
      isRecord(place) && typeof place.path === "string" && isOutside(session, place.path);
    // A place outside outweighs the rest, whether it stands in the locations of the request or in
    // the content of the call.
    if ([...locations, ...call.content].some(isFar)) return "HIGH";
    const command = commandOf(call.raw_input);
    // An "execute" call without a command can't be judged, and is UNKNOWN. A "read" without one is
    // judged by its kind, with an empty command.
    if (command === null && !TELLING_KINDS.has(call.tool_kind)) return "UNKNOWN";
    return assessRisk(session, { kind: call.kind, command: command ?? "" }, undefined);
  }

  async function decide({
    toolCall,
    options,
  }: RequestPermissionRequest): Promise<RequestPermissionResponse> {
    // Takes the agent's own option for a single decision, so a permission doesn't extend to later
    // calls. If the agent offers no such option, the request is cancelled.
    const answerWith = (kind: "allow_once" | "reject_once"): RequestPermissionResponse => {
      const option = options.find((each) => each.kind === kind);
      return {
        outcome: option
          ? { outcome: "selected", optionId: option.optionId }
          : { outcome: "cancelled" },
      };
    };
    // Requests that waited in the queue behind a refusal are cancelled without asking the user
    // again.
    if (session.signal.aborted || isRefused) return { outcome: { outcome: "cancelled" } };
    const call = calls.ask(toolCall);
    const risk = riskOf(call, toolCall.locations ?? []);
    if (!needsConfirmation(session.request, risk)) return answerWith("allow_once");

    await endAnswer();
    const { id } = await session.append(call);
    // The wait begins before the status changes, so that a quick reply to the new status finds
    // somebody waiting.
    const decision = session.waitForConfirmation(id);
    await session.setStatus("waiting_for_confirmation");
    // False after a refusal and also after an abort; both go on below as a refusal.
    if (await untilAborted(session.signal, decision)) {
      await session.setStatus("running");
      return answerWith("allow_once");
    }
    isRefused = true;
    const refusal = { status: "failed", rawOutput: "The user has rejected the action." } as const;
    // Called directly and not through update: this already runs in the queue, and waiting there
    // for later work would block it for good.
    await take({ sessionUpdate: "tool_call_update", toolCallId: toolCall.toolCallId, ...refusal });
    // Once the agent has read the refusal: it would else look for another way.
    setImmediate(onEnd);
    return answerWith("reject_once");
  }

  return {
    // Doesn't reject, since close reports the error.
    update: (update: SessionUpdate): Promise<void> => inTurn(() => take(update)).catch(() => {}),
    askPermission: (request: RequestPermissionRequest): Promise<RequestPermissionResponse> =>
      inTurn(() => decide(request)).catch(() => ({ outcome: { outcome: "cancelled" } })),
    /** Call it when the turn is over. Throws what has kept it from being recorded. */
    async close(): Promise<"done" | "refused"> {
      // Later steps rely on the queue being empty: an update still under way could open another
      // answer.
      await queue;
      // After an abort or a failure the answer is incomplete, so it is broken off and not finished
      // like a whole one.
      if (session.signal.aborted || failure) await answer?.stream.breakOff().catch(() => {});
      else await endAnswer();
      // A conversation that is being deleted takes no more events, and needs none.
      for (const event of calls.close()) await session.append(event).catch(() => {});
      // An abort goes before a failure, which may just be its consequence.
      if (failure && !session.signal.aborted) throw failure;
      return isRefused ? "refused" : "done";
    },
  };
}

/** Null when the call doesn't tell it. */
function commandOf(input: unknown): string | null {
  // A command given as a list is joined: ["ls", "-l"] becomes "ls -l".
  const command = input && typeof input === "object" && "command" in input ? input.command : null;
  if (Array.isArray(command)) return command.join(" ");
  return typeof command === "string" ? command : null;
}
