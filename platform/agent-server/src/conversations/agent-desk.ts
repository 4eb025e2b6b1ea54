import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import type { AgentSession, NewEvent } from "../agent/agent-session.ts";
import { askAgent } from "../agent/ask-agent.ts";
import { keepBrowser } from "../agent/browser/keep-browser.ts";
import { condense } from "../agent/condense.ts";
import { lastGoal } from "../agent/last-state.ts";
import { leavesWork } from "../agent/leaves-work.ts";
import { closeUnfinishedActions } from "../agent/perform-action.ts";
import { runAgent } from "../agent/run-agent.ts";
import { runGoal } from "../agent/run-goal.ts";
import { tellEndedPrograms } from "../agent/tell-ended-programs.ts";
import { writeTitle } from "../agent/write-title.ts";
import { keepMcpServers } from "../mcp/keep-mcp-servers.ts";
import { openExternalAgent } from "./open-external-agent.ts";
import type { ConversationContext } from "./conversation-context.ts";
import { mcpServersOf } from "./conversation-mcp-servers.ts";
import type { RecordKeeper } from "./conversation-record.ts";
import type { EventFeed } from "./event-feed.ts";
import { openSession, setStatus } from "./open-session.ts";
import { stateUpdate, transientState } from "./state-update.ts";
import { takeRulesFromSettings } from "./take-rules-from-settings.ts";
import { waitsForUser, wasStopped } from "./waits-for-user.ts";

const TITLE_AFTER_MS = 1000;
const RETRY_MS = 5000;
/** The whole server has a moment more to end. */
const STOP_WITHIN_MS = 1000;

type Goal = { objective: string; maxIterations?: number | undefined };
type Run = { isGoal: boolean; stop: AbortController; ended: Promise<void> };

export type AgentDesk = ReturnType<typeof openAgentDesk>;

/** Where a conversation's agent gets its orders. It does one run at a time. */
export function openAgentDesk(
  conversation: RecordKeeper,
  feed: EventFeed,
  context: ConversationContext,
  /** Fires when the conversation ends here. It may have had other desks before. */
  closing: AbortSignal,
) {
  const external =
    conversation.record.info.agent.kind === "ACPAgent"
      ? openExternalAgent(conversation, context)
      : null;
  const browser =
    context.browser && keepBrowser(join(conversation.folder, "browser"), context.browser);
  const mcpServers =
    external === null
      ? keepMcpServers(() => mcpServersOf(conversation.record, context), {
          home: context.home,
          mask: () => conversation.mask(),
          signIns: context.settings.mcpSignIns,
        })
      : null;
  const sideTasks = new Set<Promise<unknown>>();
  let lastHeard: Promise<unknown> = Promise.resolve();
  let titleTimer: NodeJS.Timeout | undefined;
  let run: Run | null = null;
  let wasToldMore = false;
  let wasNudged = false;
  let question: { actionId: string; decide: (accept: boolean) => void } | null = null;
  let unwritten: (() => unknown)[] = [];
  let retry: NodeJS.Timeout | undefined;

  const isAsking = () => conversation.record.info.execution_status === "waiting_for_confirmation";

  const sessionUntil = (signal: AbortSignal): AgentSession =>
    openSession(conversation, feed, context, {
      signal,
      browser,
      mcpServers,
      waitForConfirmation: (actionId) => new Promise((decide) => (question = { actionId, decide })),
      ...(external && { workExternally: external.work, model: external.model }),
    });

  /** False when the disk has no room. Then it is written later, unless another run has begun. */
  function write(...steps: (() => unknown)[]): boolean {
    unwritten.push(...steps);
    clearTimeout(retry);
    try {
      for (let step; (step = unwritten[0]); unwritten.shift()) step();
      return true;
    } catch {
      if (!closing.aborted) retry = setTimeout(write, RETRY_MS).unref();
      return false;
    }
  }

  function report(error: unknown): void {
    const reason = error instanceof Error ? error.message : String(error);
    const detail = conversation.mask().hide(reason);
    context.log.error(`Conversation ${conversation.record.info.id}: ${detail}`);
    const last = feed.events.at(-1);
    const isTold = last?.kind === "ConversationErrorEvent" && last.detail === detail;
    if (closing.aborted || isTold) return;
    const told = { code: "AgentError", detail };
    const isWritten = write(() =>
      feed.append({ kind: "ConversationErrorEvent", source: "environment", ...told }),
    );
    if (!isWritten) feed.show({ type: "error", ...told });
  }

  /** Ends a run that has failed or was stopped, whatever the disk says. */
  function settle(status: "error" | "paused"): void {
    const isWritten = write(
      () => conversation.change({ info: { execution_status: status } }),
      () => feed.append(stateUpdate("execution_status", status)),
    );
    if (isWritten) return;
    conversation.record.info.execution_status = status;
    feed.show(transientState("execution_status", status));
  }

  function begin(goal: Goal | null): void {
    unwritten = [];
    const stop = new AbortController();
    // Also long after the run: what it has left in the background ends with the conversation.
    closing.addEventListener("abort", () => stop.abort(), { once: true });
    const perform = async () => {
      try {
        if (!isAsking()) {
          if (wasStopped(conversation, feed)) takeRulesFromSettings(conversation, context);
          setStatus(conversation, feed, "running");
        }
        const session = sessionUntil(stop.signal);
        await (goal ? runGoal(session, goal) : runAgent(session));
      } catch (error) {
        if (!stop.signal.aborted) {
          report(error);
          settle("error");
        }
      }
      // What this server leaves open when it ends, the next one settles or goes on with.
      if (!stop.signal.aborted || closing.aborted) return;
      await closeUnfinishedActions(sessionUntil(closing)).catch(() => {});
      settle("paused");
    };
    const logFailure = (error: unknown) => context.log.error(String(error));
    const ended = perform()
      .catch(logFailure)
      .then(() => {
        run = null;
        question = null;
        // A message that came while the run was ending is still to be answered.
        const isToldMore = wasToldMore || (wasNudged && !waitsForUser(conversation, feed));
        const goesOn = isToldMore && (external?.leavesWork ?? leavesWork)(feed.events);
        wasToldMore = false;
        wasNudged = false;
        if (closing.aborted) return;
        if (goesOn) begin(null);
        else context.projects.onEnd(conversation.record.info.id);
      });
    run = { isGoal: goal !== null, stop, ended };
  }

  async function stop(): Promise<void> {
    wasToldMore = false;
    run?.stop.abort();
    await run?.ended;
  }

  async function doAside<Result>(task: (session: AgentSession) => Promise<Result>) {
    const work = task(sessionUntil(closing));
    sideTasks.add(work);
    try {
      return await work;
    } finally {
      sideTasks.delete(work);
    }
  }

  async function giveTitle(session: AgentSession): Promise<void> {
    const profile = "title_llm_profile" in session.request && session.request.title_llm_profile;
    const model = async () => (profile ? context.settings.modelAccess(profile) : session.model());
    // Without a model the title has the first words of the message.
    const title = await writeTitle({ ...session, model: () => model().catch(() => null) });
    const isUntitled = conversation.record.info.title === null;
    if (title && isUntitled) conversation.change({ info: { title } });
    titleTimer = undefined;
  }

  /** Call it when the user has said something. */
  function titleSoon(): void {
    const { request, info } = conversation.record;
    if (!request.autotitle || info.title !== null || titleTimer) return;
    // The first words will do where asking the agent would take another session of it.
    const model = external && { model: async () => null };
    const title = () => doAside((session) => giveTitle({ ...session, ...model }));
    titleTimer = setTimeout(() => void title().catch(report), TITLE_AFTER_MS);
  }

  function startGoal(goal: Goal): void {
    if (run) throw new ApiError(409, "The agent is still working. Stop it first, or let it end.");
    begin(goal);
    titleSoon();
  }

  // It waits for an answer to what the last server has asked.
  if (isAsking()) begin(null);

  return {
    /** Adds what somebody says to the history, one after the other. */
    hear(message: NewEvent): Promise<unknown> {
      const hearNow = async (session: AgentSession) => {
        // Before it, since a model answers what comes last.
        await tellEndedPrograms(session);
        await session.append(message);
      };
      lastHeard = lastHeard.catch(() => {}).then(() => doAside(hearNow));
      return lastHeard;
    },
    /** Lets the agent see to what the history leaves to do: in the run that is on, or a new one. */
    wake(): void {
      if (run) wasToldMore = true;
      else begin(null);
    },
    /** The same in the name of another agent. False when only the user may let this one go on. */
    nudge(): boolean {
      if (run ? run.stop.signal.aborted : waitsForUser(conversation, feed)) return false;
      if (run) wasNudged = true;
      else begin(null);
      return true;
    },
    stop,
    /** Resolves once the agent has come to an end. It has not while it waits for the user's consent. */
    async rest(): Promise<void> {
      while (run) await run.ended;
    },
    /** For the user, who sees afterwards that it has stopped, also when it had nothing to do. */
    async pause(): Promise<void> {
      await stop();
      const { execution_status: status } = conversation.record.info;
      if (status === "idle" || status === "finished") setStatus(conversation, feed, "paused");
    },
    /** Who doesn't name the action means the one that waits. */
    decide(accept: boolean, actionId = question?.actionId): void {
      if (!question) throw new ApiError(409, "Nothing waits for a confirmation.");
      if (actionId !== question.actionId) {
        throw new ApiError(409, "The agent asks about another action by now. Look at that one.");
      }
      question.decide(accept);
      question = null;
    },
    startGoal,
    async stopGoal(): Promise<void> {
      if (run?.isGoal) await stop();
    },
    resumeGoal(): void {
      const goal = lastGoal(feed.events);
      if (goal?.status !== "interrupted") throw new ApiError(409, "No goal was interrupted.");
      startGoal({ objective: goal.objective, maxIterations: goal.max_iterations });
    },
    ask: (question: string) => doAside((session) => askAgent(session, question)),
    condense(): void {
      if (external) {
        throw new ApiError(409, "This agent sees by itself to what it keeps in mind.");
      }
      void doAside(condense).catch(report);
    },
    titleSoon,
    isBusy: () => run !== null || sideTasks.size > 0 || unwritten.length > 0,
    /** Resolves when the run and everything else has ended, with all that was started for it. */
    async close(): Promise<void> {
      clearTimeout(titleTimer);
      clearTimeout(retry);
      const stopped = stop();
      // An external agent ends its commands when it is told to, but not always when it is killed.
      if (external) await Promise.race([stopped, sleep(STOP_WITHIN_MS)]);
      await external?.close();
      await stopped;
      await Promise.all([browser?.close(), mcpServers?.close()]);
      await Promise.allSettled(sideTasks);
    },
  };
}
