/*
 * Plays a named list of steps in a session, so that a conversation takes its course without a
 * model's answers. `playScript` finds the list and hands its steps one by one to `playStep`, which
 * tells them apart by the key they have. Tool calls go through `performAction`, spoken text
 * through an answer stream and then `say`. Each step is awaited before the next, because later
 * steps build on what earlier ones left behind. An `end` step or a refused action ends the script
 * before its last line.
 */
import { setTimeout as sleep } from "node:timers/promises";
import type { ExecutionStatus } from "@velquin/agent-server-client";
import type { AgentSession } from "../agent-session.ts";
import { AgentFailure } from "../../agent-failure.ts";
import { messageText } from "../message-text.ts";
import { openAnswerStream } from "../open-answer-stream.ts";
import { performAction } from "../perform-action.ts";
import { say, tell } from "../speak.ts";
import { clientTool } from "../tools/client-tools.ts";
import { planningFileEditor } from "../tools/file-editor.ts";
import { grep } from "../tools/search.ts";
import type { Tool } from "../tools/tool.ts";
import type { ScriptStep } from "./script-step.ts";
import { scripts } from "./scripts.ts";
import { typeOut } from "./type-out.ts";

const LOOK_AGAIN_MS = 100;

/** Plays one of the scripts that show what a conversation can hold. */
export async function playScript(
  session: AgentSession,
  tools: readonly Tool[],
  name: string,
): Promise<ExecutionStatus> {
  const userMessage = session.history().findLast((event) => event.source === "user");
  const steps = scripts(userMessage?.id ?? "")[name];
  if (!steps) throw new AgentFailure("RehearsedFailure", `There is no script "${name}".`);
  for (const step of steps) {
    if ("end" in step) return step.end;
    // Among the steps, only one with risk "HIGH" asks the user and so can be refused. What follows
    // it is then left out, such as the sentence in `confirm` that says the command ran.
    if ((await playStep(session, tools, step)) === "refused") return "idle";
  }
  return "finished";
}

async function playStep(
  session: AgentSession,
  tools: readonly Tool[],
  step: Exclude<ScriptStep, { end: ExecutionStatus }>,
): Promise<unknown> {
  if ("event" in step) return session.append(step.event);
  if ("tell" in step) return tell(session, step.tell);
  if ("usage" in step) return session.recordUsage(step.of, step.usage);
  if ("awaitMessage" in step) return awaitMessage(session, step.awaitMessage);
  if ("say" in step) return speak(session, step);
  if ("pretend" in step) {
    // Nothing is carried out: `run` just hands back the written observation. Action, hooks and
    // observation still take the same way through `performAction` as those of a real call.
    return performAction(session, {
      toolName: step.pretend,
      action: step.action,
      run: () => Promise.resolve(step.observation),
      risk: "LOW",
      needsConfirmation: false,
    });
  }
  // The session's own tools stand first, so they win over the two added ones of the same name. A
  // name that is found nowhere is taken for a client tool.
  const tool =
    [...tools, grep, planningFileEditor].find(({ name }) => name === step.use) ??
    clientTool({ name: step.use, description: "", parameters: {} });
  return performAction(session, {
    ...tool.prepare(step.input),
    toolName: tool.name,
    risk: step.risk ?? "LOW",
    needsConfirmation: step.risk === "HIGH",
  });
}

async function speak(
  session: AgentSession,
  { say: text, id, reasoning, brokenOff }: Extract<ScriptStep, { say: string }>,
): Promise<void> {
  const stream = openAnswerStream(session, id);
  try {
    if (brokenOff) {
      await typeOut(stream, brokenOff, session.signal);
      // This only marks the attempt as void. The broken-off text stays until the next `add`, which
      // sends `item_aborted` for attempt 1 and starts attempt 2.
      stream.restart();
    }
    if (reasoning) await typeOut(stream, reasoning, session.signal, { kind: "reasoning" });
    await typeOut(stream, text, session.signal);
  } catch (error) {
    // Settles the half-typed answer, stored or dropped, before the error goes on and ends the
    // script.
    await stream.breakOff();
    throw error;
  }
  // The stored message needs the stream's id to take the place of the text shown so far.
  await say(session, "agent", { id: stream.id, text, ...(reasoning && { reasoning }) });
}

/** Waits until the page answers the last call of a tool with a message that begins so. */
async function awaitMessage(session: AgentSession, beginning: string): Promise<void> {
  for (;;) {
    const history = session.history();
    // Looking from the last action onwards keeps an answer to an earlier call from counting for
    // this one. Without any action the index is -1, and `slice(-1)` leaves just the newest event.
    const call = history.findLastIndex((event) => event.kind === "ActionEvent");
    if (history.slice(call).some((event) => messageText(event).startsWith(beginning))) return;
    // There is no time limit; an abort makes the sleep reject and so ends the wait.
    await sleep(LOOK_AGAIN_MS, undefined, { signal: session.signal });
  }
}
