import { AgentFailure } from "../agent-failure.ts";
import type { McpServers } from "../mcp/keep-mcp-servers.ts";
import { environmentFor } from "../acp/agent-environment.ts";
import { launchOf } from "../acp/agent-launch.ts";
import type { KnownAgent } from "../acp/agent-table.ts";
import { type ConnectedAgent, connectAgent } from "../acp/connect-agent.ts";
import { cannotAsk } from "../acp/session-options.ts";
import { withTokens } from "../acp/with-tokens.ts";
import type { ConversationContext } from "./conversation-context.ts";
import type { RecordKeeper } from "./conversation-record.ts";
import { addedMcpServers } from "./conversation-mcp-servers.ts";
import { secretsFor } from "./conversation-secrets.ts";

export type RunningAgent = {
  agent: ConnectedAgent;
  known: KnownAgent | null;
  /** What the agent's profile says. */
  wishes: { model: string | null; effort: string | null };
  mcpServers: McpServers;
  /** What the user has to hear about the other servers. */
  news: string[];
};

/** Starts the program of a conversation's agent when it is needed, and again when it has ended. */
export function keepProgram(conversation: RecordKeeper, context: ConversationContext) {
  let running: { agent: ConnectedAgent; startedWith: string } | null = null;
  let starting: Promise<unknown> = Promise.resolve();
  let told: string[] = [];

  function findProfile() {
    const { launched_agent_profile: launched } = conversation.record.info;
    const profile = launched && context.settings.agentProfile(launched.agent_profile_id);
    if (profile?.acpLaunch) return { ...profile, choice: profile.acpLaunch };
    throw new AgentFailure(
      "ACPSpawnError",
      "The agent profile of this conversation no longer exists. Start a new conversation with another one.",
    );
  }

  async function start(signal: AbortSignal, isTurn: boolean): Promise<RunningAgent> {
    const { choice, acpModel, secretRefs } = findProfile();
    const { name, command, known } = launchOf(choice);
    const asks = conversation.record.request.confirmation_policy.kind !== "NeverConfirm";
    if (asks && known?.neverAsks) throw cannotAsk();
    const secrets = secretsFor(conversation.record, context);
    // Who has just been told to sign in has saved them after the conversation began.
    for (const credential of known?.credentials ?? []) {
      const isMeant = secretRefs?.includes(credential) ?? true;
      const value = isMeant && context.settings.secret(credential);
      if (value) secrets[credential] ??= value;
    }

    const variables = { ...context.settings.gitIdentity(), ...secrets };
    const { servers: mcpServers, problems } = await withTokens(
      { ...choice.mcpServers, ...addedMcpServers(conversation.record, context) },
      context.settings.mcpSignIns,
    );
    const news = problems.filter((problem) => !told.includes(problem));
    if (isTurn) told = problems;
    const startedWith = JSON.stringify([command, variables, mcpServers, asks]);
    // New variables and commands hold from the next turn on: a question aside must not end this one.
    const isFit = running?.agent.isRunning() && (!isTurn || running.startedWith === startedWith);
    if (!running || !isFit) {
      await running?.agent.end();
      const options = {
        name,
        command,
        cwd: conversation.record.info.workspace.working_dir,
        environment: environmentFor(known, variables, { folder: conversation.folder, asks }),
        mask: conversation.mask(),
      };
      running = { agent: await connectAgent(options, signal), startedWith };
    }
    return {
      agent: running.agent,
      known,
      wishes: { model: acpModel, effort: choice.acp_effort },
      mcpServers,
      news,
    };
  }

  return {
    /** One start at a time, or a program could be lost sight of. */
    connect(signal: AbortSignal, { isTurn }: { isTurn: boolean }): Promise<RunningAgent> {
      const started = starting.then(() => start(signal, isTurn));
      starting = started.catch(() => {});
      return started;
    },
    /** Ends the program and all that it has started. */
    async close(): Promise<void> {
      await starting;
      await running?.agent.end();
    },
  };
}
