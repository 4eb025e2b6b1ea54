import { methods, type StopReason, type UsageUpdate } from "@agentclientprotocol/sdk";
import type { ConversationEvent, ExecutionStatus } from "@velquin/agent-server-client";
import type { ModelAccess } from "../models/model-access.ts";
import { checkBudget, isSpent } from "../agent/check-budget.ts";
import type { AgentSession } from "../agent/agent-session.ts";
import { AgentFailure } from "../agent-failure.ts";
import { MAX_ANSWER_LENGTH } from "../models/model-answer.ts";
import { wasCutOff } from "../agent/leaves-work.ts";
import { runHooks } from "../agent/run-hooks.ts";
import { tell } from "../agent/speak.ts";
import { tellOfServers } from "../agent/tools/mcp-tools.ts";
import type { ConnectedAgent } from "../acp/connect-agent.ts";
import {
  openAgentSession,
  type OpenAgentSession,
  resumeAgentSession,
} from "../acp/open-agent-session.ts";
import { recordTurn } from "../acp/record-turn.ts";
import { openToolCalls } from "../acp/tool-calls.ts";
import { findNews, isForAgent, writePrompt } from "../acp/write-prompt.ts";
import type { ConversationContext } from "./conversation-context.ts";
import type { RecordKeeper } from "./conversation-record.ts";
import { keepProgram, type RunningAgent } from "./keep-program.ts";

/** An agent that was asked to stop and goes on is ended after this time. */
const OBEY_WITHIN_MS = 5000;
/** A hook that never lets the agent stop would keep it working for ever. */
const MAX_STOP_OBJECTIONS = 3;

/** The agent's session that the conversation itself goes on in. */
type MainSession = OpenAgentSession & { agent: ConnectedAgent; isNew: boolean };

/**
 * The agent of a conversation that is a program of its own. It is started when it first has
 * something to do, and stays until the conversation is closed here.
 */
export function openExternalAgent(conversation: RecordKeeper, context: ConversationContext) {
  const program = keepProgram(conversation, context);
  const calls = openToolCalls();
  let main: MainSession | null = null;
  let turn: ReturnType<typeof recordTurn> | null = null;
  /** Of the agent's session, as the agent counts. */
  let cost = conversation.record.externalSession?.cost ?? 0;
  /** In this run, which may take several turns. */

  const memory = () => conversation.record.externalSession;

  async function enterMainSession(
    { agent, known, mcpServers }: RunningAgent,
    { request, workingDirectory, signal }: AgentSession,
  ): Promise<MainSession> {
    if (main?.agent === agent) return main;
    const effortOption = known?.effortOption;
    const place = { cwd: workingDirectory, effortOption, mcpServers, signal };
    try {
      const id = memory()?.id;
      const resumed = id ? await resumeAgentSession(agent, id, place) : null;
      const opened = resumed ?? (await openAgentSession(agent, place));
      const isFree = request.confirmation_policy.kind === "NeverConfirm";
      await opened.options.setMode(isFree, known?.freeMode, signal);
      agent.listen(opened.id, {
        update(update) {
          if (update.sessionUpdate !== "config_option_update") return turn?.update(update);
          opened.options.update(update.configOptions);
          tellOptions(opened);
        },
        askPermission: async (asked) =>
          turn?.askPermission(asked) ?? { outcome: { outcome: "cancelled" } },
      });
      main = { ...opened, agent, isNew: !resumed };
      return main;
    } catch (error) {
      // The next try may find other credentials, which a program gets at its start.
      await agent.end();
      throw error;
    }
  }

  /** What the user may choose from, and what is in force. */
  function tellOptions({ options }: Pick<OpenAgentSession, "options">): void {
    const [model, effort] = [options.model(), options.effort()];
    conversation.change({
      info: {
        ...(model && {
          current_model_id: model.current,
          current_model_name: model.values.find(({ value }) => value === model.current)?.name,
          available_models: model.values.map(({ value, name }) => ({ model_id: value, name })),
        }),
        current_effort: effort?.current,
        available_efforts: effort?.values.map(({ value, name }) => ({ value, name })) ?? [],
      },
    });
  }

  /** Tells the agent what is new, and lets it work until it has nothing more to say. */
  async function takeTurn(session: AgentSession): Promise<ExecutionStatus | null> {
    checkBudget(session);
    const { signal } = session;
    const started = await program.connect(signal, { isTurn: true });
    await tellOfServers(session, started.news);
    const { agent, id, options, isNew } = await enterMainSession(started, session);
    const { current_model_id, current_effort } = conversation.record.info;
    const { wishes } = started;
    await options.choose(
      { model: current_model_id ?? wishes.model, effort: current_effort ?? wishes.effort },
      signal,
    );
    tellOptions({ options });

    const toldUntil = memory()?.toldUntil ?? null;
    const takes = agent.about.agentCapabilities?.promptCapabilities;
    const prompt = writePrompt(session, toldUntil, { isNew, takes });
    const knownUntil = session.history().at(-1)?.id ?? null;

    let force: NodeJS.Timeout | undefined;
    const stop = () => {
      agent.cancel(id);
      force ??= setTimeout(() => void agent.end(), OBEY_WITHIN_MS);
    };
    const onUsage = async (usage: UsageUpdate) => {
      const total = usage.cost?.amount ?? cost;
      // An agent that was started anew may count from the beginning.
      const more = total >= cost ? total - cost : total;
      cost = total;
      await session.recordUsage("agent", toMetrics(usage, more, options.model()?.current));
      if (isSpent(session)) stop();
    };

    signal.throwIfAborted();
    signal.addEventListener("abort", stop, { once: true });
    const current = recordTurn(session, { calls, onUsage, onEnd: stop });
    turn = current;
    let stopReason: StopReason;
    let outcome: "done" | "refused";
    try {
      const limits = { code: "ACPPromptError" } as const;
      const params = { sessionId: id, prompt };
      ({ stopReason } = await agent.request(methods.agent.session.prompt, params, limits));
    } finally {
      clearTimeout(force);
      signal.removeEventListener("abort", stop);
      outcome = await current.close();
      turn = null;
    }
    if (main) main.isNew = false;
    conversation.change({ externalSession: { id, toldUntil: knownUntil, cost } });

    signal.throwIfAborted();
    if (outcome === "refused") return "idle";
    checkBudget(session);
    const reason = REASONS_TO_TELL[stopReason];
    if (reason) throw new AgentFailure(...reason);
    return null;
  }

  /** Tells whether the agent was cut short, or has yet to be told something. */
  function leavesWork(history: readonly ConversationEvent[]): boolean {
    const start = findNews(history, memory()?.toldUntil ?? null);
    return history.slice(start).some(isForAgent) || wasCutOff(history, start);
  }

  async function work(session: AgentSession): Promise<ExecutionStatus> {
    for (let objections = 0; ; objections += 1) {
      while (leavesWork(session.history())) {
        const status = await takeTurn(session);
        if (status) return status;
      }
      const objection = objections < MAX_STOP_OBJECTIONS ? await runHooks(session, "stop") : null;
      if (!objection) return "finished";
      await tell(session, `[Stop hook feedback] ${objection}`);
    }
  }

  /** Asks the agent something aside, in a session that is forgotten afterwards. */
  async function ask(question: string, signal: AbortSignal): Promise<string> {
    const { agent, known } = await program.connect(signal, { isTurn: false });
    const cwd = conversation.record.info.workspace.working_dir;
    const place = { cwd, effortOption: known?.effortOption, signal };
    const { id, options } = await openAgentSession(agent, place);
    await options.setMode(false, undefined, signal);
    let answer = "";
    const stopListening = agent.listen(id, {
      update(update) {
        if (update.sessionUpdate !== "agent_message_chunk") return;
        if (update.content.type !== "text" || answer.length > MAX_ANSWER_LENGTH) return;
        answer += update.content.text;
      },
      // It is asked for words, not for deeds.
      askPermission: async () => ({ outcome: { outcome: "cancelled" } }),
    });
    try {
      const params = { sessionId: id, prompt: [{ type: "text" as const, text: question }] };
      const limits = { code: "ACPPromptError", signal } as const;
      await agent.request(methods.agent.session.prompt, params, limits);
      return answer;
    } finally {
      stopListening();
      if (agent.about.agentCapabilities?.sessionCapabilities?.close) {
        const limits = { code: "ACPPromptError" } as const;
        void agent.request(methods.agent.session.close, { sessionId: id }, limits).catch(() => {});
      }
    }
  }

  return {
    work,
    leavesWork,
    /** Answers questions about the conversation, as a model would. */
    model: async (): Promise<ModelAccess> => ({
      model: UNKNOWN_MODEL,
      baseUrl: null,
      apiKey: null,
      temperature: null,
      topP: null,
      stream: false,
      ask,
    }),
    close: () => program.close(),
  };
}

/** Tells the page that the choice is the agent's own. */
const UNKNOWN_MODEL = "acp-managed";

const REASONS_TO_TELL: Partial<Record<StopReason, [code: string, message: string]>> = {
  refusal: ["UsagePolicyRefusal", "The agent has declined to go on with this conversation."],
  max_tokens: [
    "ACPPromptError",
    "The agent's answer has reached its greatest length. Send a message to go on.",
  ],
  max_turn_requests: [
    "ACPPromptError",
    "The agent has taken as many steps as it may in one go. Send a message to go on.",
  ],
};

function toMetrics({ used, size }: UsageUpdate, cost: number, model: string | undefined) {
  return {
    model_name: model ?? UNKNOWN_MODEL,
    accumulated_cost: cost,
    max_budget_per_task: null,
    accumulated_token_usage: {
      prompt_tokens: 0,
      completion_tokens: 0,
      cache_read_tokens: 0,
      cache_write_tokens: 0,
      context_window: size,
      per_turn_token: used,
    },
  };
}
