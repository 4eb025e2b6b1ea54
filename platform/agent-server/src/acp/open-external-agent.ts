/*
 * Runs an agent program for one conversation. A step connects the program, enters the
 * conversation's main session, sends it the news from the history and has a turn recorder write
 * down what comes back. The session id, the last event told and the cost are kept in the
 * conversation record, so that a later program can go on from there. Questions are asked in a
 * session of their own, beside the main one. Starts of the program are queued, and closing waits
 * for that queue before it ends the program.
 */
import { methods, type SessionUpdate, type UsageUpdate } from "@agentclientprotocol/sdk";
import type { AgentSession, ExternalAgent } from "../agent/agent-session.ts";
import { AgentFailure } from "../agent/chat-model.ts";
import { isStop } from "../agent/leaves-work.ts";
import type { ConversationContext } from "../conversations/conversation-context.ts";
import type { RecordKeeper } from "../conversations/conversation-record.ts";
import { environmentFor } from "./agent-environment.ts";
import { launchOf } from "./agent-launch.ts";
import { type ConnectedAgent, connectAgent } from "./connect-agent.ts";
import {
  openAgentSession,
  type OpenAgentSession,
  resumeAgentSession,
} from "./open-agent-session.ts";
import { recordTurn } from "./record-turn.ts";
import { openToolCalls } from "./tool-calls.ts";
import { findNews, isForAgent, writePrompt } from "./write-prompt.ts";

/** An agent that was asked to stop and goes on is ended after this time. */
const OBEY_WITHIN_MS = 5000;

type Turn = ReturnType<typeof recordTurn>;
/** The session that the conversation itself goes on in. */
type MainSession = OpenAgentSession & { agent: ConnectedAgent; isNew: boolean };

/**
 * The agent of a conversation that is a program of its own. It is started when it first has
 * something to do, and stays until the conversation is closed here.
 */
export function openExternalAgent(conversation: RecordKeeper, context: ConversationContext) {
  const calls = openToolCalls();
  let program: { agent: ConnectedAgent; startedWith: string } | null = null;
  // The end of the queue of starts. It never rejects, so a failed start doesn't block the next
  // one.
  let starting: Promise<unknown> = Promise.resolve();
  // Belongs to one connected program, and is entered anew when that program has been replaced.
  let main: MainSession | null = null;
  // Set just while a prompt is under way. Without it, updates other than option changes are
  // dropped and permission requests are cancelled.
  let turn: Turn | null = null;

  const memory = () => conversation.record.externalSession;

  function findProfile() {
    const id = conversation.record.info.launched_agent_profile?.agent_profile_id;
    const profile = id ? context.settings.agentProfile(id)?.acp : null;
    if (profile) return profile;
    throw new AgentFailure(
      "ACPSpawnError",
      "The agent profile of this conversation no longer exists. Start a new conversation with another one.",
    );
  }

  /** A program that still has old secrets or an old command is replaced when its next turn begins. */
  async function start(session: AgentSession, isTurn: boolean): Promise<ConnectedAgent> {
    const profile = findProfile();
    const { name, command, known } = launchOf(profile);
    const secrets = await session.environment();
    for (const credential of known?.credentials ?? []) {
      // A profile without a list of secrets gets every known credential; one with a list gets
      // those it names, and with an empty list none.
      const isMeant = profile.secret_refs?.includes(credential) ?? true;
      const value = isMeant && context.settings.secret(credential);
      // What the session's environment already holds wins; the stored secret fills a gap.
      if (value) secrets[credential] ??= value;
    }
    // Made after the credentials are merged in, so that a changed secret is noticed as well as a
    // changed command.
    const startedWith = JSON.stringify([command, secrets]);
    // A question takes the running program as it is, even with outdated secrets: replacing it
    // could end a turn that is going on in it.
    if (program?.agent.isRunning() && (!isTurn || program.startedWith === startedWith)) {
      return program.agent;
    }
    // The old program has to be gone before its reference is overwritten, as nothing else here
    // could end it later.
    await program?.agent.end();
    const options = {
      name,
      command,
      cwd: session.workingDirectory,
      environment: environmentFor(known, secrets, conversation.folder),
      mask: session.mask(),
    };
    program = { agent: await connectAgent(options, session.signal), startedWith };
    return program.agent;
  }

  /** One start at a time, or a program could be lost sight of. */
  function connect(session: AgentSession, isTurn: boolean): Promise<ConnectedAgent> {
    // The caller gets the error of its own start, while the queue goes on with a copy that
    // swallows it.
    const started = starting.then(() => start(session, isTurn));
    starting = started.catch(() => {});
    return started;
  }

  function sessionOptions({ workingDirectory, signal }: AgentSession) {
    const { known } = launchOf(findProfile());
    return { cwd: workingDirectory, effortOption: known?.effortOption, signal };
  }

  async function enterMainSession(session: AgentSession): Promise<MainSession> {
    const agent = await connect(session, true);
    // The same agent object means the same process, in which the session is still open.
    if (main?.agent === agent) return main;
    const profile = findProfile();
    const options = sessionOptions(session);
    try {
      const id = memory()?.id;
      // Null covers both a conversation without a session so far and one that the agent can't take
      // up again.
      const resumed = id ? await resumeAgentSession(agent, id, options) : null;
      const opened = resumed ?? (await openAgentSession(agent, options));
      const isFree = session.request.confirmation_policy.kind === "NeverConfirm";
      await opened.options.setMode(isFree, launchOf(profile).known?.freeMode, session.signal);
      // Option changes may come between turns, so they are handled here and not by the turn. The
      // listener reads the variable afresh for each update, and so finds the turn of that moment.
      agent.listen(opened.id, {
        update(update) {
          if (update.sessionUpdate !== "config_option_update") return turn?.update(update);
          opened.options.update(update.configOptions);
          tellOptions(opened);
        },
        askPermission: async (request) =>
          turn?.askPermission(request) ?? { outcome: { outcome: "cancelled" } },
      });
      // A resumed session counts as old, since the agent still knows what it was told there.
      main = { ...opened, agent, isNew: !resumed };
      return main;
    } catch (error) {
      // The next try may find other credentials, which a program gets at its start.
      await agent.end();
      throw error;
    }
  }

  /** What the user may choose from, and what is in force. */
  function tellOptions({ options }: OpenAgentSession): void {
    // Either may be missing. Without a model the fields of the model are left out of the change,
    // while the efforts become an empty list.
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

  // Takes one turn. Gives "idle" when the user has refused a call and null when the turn ended
  // normally; an abort, a spent budget and the stop reasons in FAILURES are thrown.
  async function takeStep(session: AgentSession) {
    const { agent, id, options, isNew } = await enterMainSession(session);
    const { info } = conversation.record;
    const { acp_model, acp_effort } = findProfile();
    // What is in force in the conversation goes before the profile, which serves as the default.
    const wishes = {
      model: info.current_model_id ?? acp_model,
      effort: info.current_effort ?? acp_effort,
    };
    await options.choose(wishes, session.signal);
    tellOptions({ id, options });

    const { toldUntil = null, cost: earlierCost = 0 } = memory() ?? {};
    const takes = agent.about.agentCapabilities?.promptCapabilities;
    const prompt = writePrompt(session, toldUntil, { isNew, takes });
    // Read before the request and with no pause after the prompt was written. Events that are
    // added while the agent works lie behind this mark, and are looked through for news next time.
    const knownUntil = session.history().at(-1)?.id ?? null;
    const { max_budget_per_run: budget } = session.request;
    let cost = earlierCost;

    let force: NodeJS.Timeout | undefined;
    // Asks first, and ends the program if the turn isn't over in 5 seconds. Several causes may
    // call this; the first one sets the deadline, and later calls don't move it.
    const stop = () => {
      agent.cancel(id);
      force ??= setTimeout(() => void agent.end(), OBEY_WITHIN_MS);
    };
    const onUsage = async (usage: UsageUpdate) => {
      // Agents report a running total, but the increase is recorded. From 0.03 to 0.05 adds 0.02;
      // a report of 0.01 after 0.05 is taken as a fresh count and adds 0.01. A report without a
      // cost adds nothing.
      const total = usage.cost?.amount ?? cost;
      // An agent that was started anew may count from the beginning.
      const more = total >= cost ? total - cost : total;
      cost = total;
      await session.recordUsage("agent", toMetrics(usage, more, options.model()?.current));
      if (budget && cost - earlierCost >= budget) stop();
    };
    const current = recordTurn(session, { calls, onUsage, onEnd: stop });
    turn = current;
    // A listener added to a signal that is already aborted would not be called, so this has to be
    // tested first.
    session.signal.throwIfAborted();
    session.signal.addEventListener("abort", stop, { once: true });
    let outcome: Awaited<ReturnType<Turn["close"]>> = "done";
    let stopReason;
    try {
      const limits = { code: "ACPPromptError" } as const;
      const params = { sessionId: id, prompt };
      // No signal is passed along: an abort goes through stop, which lets the agent finish the
      // turn in good order and the recorder receive its last updates.
      ({ stopReason } = await agent.request(methods.agent.session.prompt, params, limits));
    } finally {
      clearTimeout(force);
      session.signal.removeEventListener("abort", stop);
      // Waits for the updates still in the queue, usage among them, so the cost is final when it
      // is saved below. The turn must stay set until then.
      outcome = await current.close();
      turn = null;
    }
    if (main) main.isNew = false;
    // Saved before the checks below, because a turn that was aborted or went over its budget has
    // still told the agent the news.
    conversation.change({ externalSession: { id, toldUntil: knownUntil, cost } });

    session.signal.throwIfAborted();
    if (outcome === "refused") return "idle";
    if (budget && cost - earlierCost >= budget) {
      throw new AgentFailure(
        "MaxBudgetReached",
        `This run has used up its budget of $${budget}. Send a message to go on.`,
      );
    }
    // Reasons that are not in the table, such as "end_turn", give undefined and count as success.
    const failure = FAILURES[stopReason];
    if (failure) throw new AgentFailure(...failure);
    return null;
  }

  // Puts one question to the agent in a new session and returns the text of its answer. The main
  // session, its record and its cost remain untouched.
  async function ask(session: AgentSession, question: string): Promise<string> {
    const agent = await connect(session, false);
    const { id, options } = await openAgentSession(agent, sessionOptions(session));
    // Not the free mode, so that the agent asks before it acts, and the listener below can turn it
    // down.
    await options.setMode(false, undefined, session.signal);
    let answer = "";
    const stopListening = agent.listen(id, {
      update: (update: SessionUpdate) => {
        const isText =
          update.sessionUpdate === "agent_message_chunk" && update.content.type === "text";
        if (isText && update.content.type === "text") answer += update.content.text;
      },
      // It is asked for words, not for deeds.
      askPermission: async () => ({ outcome: { outcome: "cancelled" } }),
    });
    try {
      const params = { sessionId: id, prompt: [{ type: "text" as const, text: question }] };
      // Unlike in a turn, the signal goes straight to the request: there is nothing to record
      // after an abort.
      const limits = { code: "ACPPromptError", signal: session.signal } as const;
      await agent.request(methods.agent.session.prompt, params, limits);
      return answer;
    } finally {
      stopListening();
    }
  }

  return {
    leavesWork(history) {
      // Looks just at what came after the last event told. An agent that was told nothing yet has
      // null here.
      const news = history.slice(findNews(history, memory()?.toldUntil ?? null));
      return news.some((event) => isForAgent(event) || isStop(event));
    },
    takeStep,
    ask,
    /** Ends the program and all that it has started. */
    async close(): Promise<void> {
      // A start under way has not set the program yet; without this wait it would outlive the
      // conversation.
      await starting;
      await program?.agent.end();
    },
  } satisfies ExternalAgent & { close(): Promise<void> };
}

/**
 * Stop reasons that end a step with an error, with the code and message for the user.
 */
const FAILURES: Record<string, [code: string, message: string] | undefined> = {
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

/**
 * The update tells how full the context is, not how the tokens divide, so the four counts stay 0.
 * The cost is the increase that onUsage has worked out.
 */
function toMetrics({ used, size }: UsageUpdate, cost: number, model: string | undefined) {
  return {
    model_name: model ?? "acp-managed",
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
