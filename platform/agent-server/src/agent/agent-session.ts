import type {
  ConversationEvent,
  ConversationStats,
  ExecutionStatus,
  LlmConfig,
  MetaProfileConfig,
  StartConversationRequest,
  StartPlanningRequest,
  StreamFrame,
  VelquinAgentProfile,
} from "@velquin/agent-server-client";
import type { NoteDraft } from "../../../server-kit/src/files/draft-notes.ts";
import type { SecretMask } from "../../../server-kit/src/secrets/secret-mask.ts";
import type { KeptMcpServers } from "../mcp/keep-mcp-servers.ts";
import type { ModelAccess } from "../models/model-access.ts";
import type { AgentProject } from "./agent-project.ts";
import type { AgentBrowser } from "./browser/keep-browser.ts";
import type { AgentSkill } from "./skills.ts";

/** An event as its author writes it; the log adds `timestamp`, and `id` when it is missing. */
export type NewEvent = ConversationEvent extends infer Event
  ? Event extends ConversationEvent
    ? Omit<Event, "id" | "timestamp" | "parent_id"> & { id?: string }
    : never
  : never;

/** The user's LLM profiles, as far as an agent has to do with them. Each call throws in words. */
export type LlmProfiles = {
  /** The names of all of them. */
  all(): string[];
  /** Those that the agent's profile lets a conversation switch to. */
  available(): string[];
  /** By name, or of a configuration from elsewhere. Null for one that is only rehearsed. */
  access(llm: string | LlmConfig): ModelAccess | null;
  /** What chooses one for a task. */
  router(): MetaProfileConfig;
  /** Lets the conversation go on with another one, and gives the name of its model. */
  switchTo(name: string): string;
};

/** Work for an agent in a conversation of its own, which gets this id. */
export type AgentTask = { id: string; role: string; text: string };

/** Resolves with the last words of that agent, or with why it has not come to its end. */
export type RunTask = (task: AgentTask) => Promise<{ text: string; isDone: boolean }>;

/** What a conversation offers to the agent that works in it. */
export type AgentSession = {
  readonly conversationId: string;
  readonly workingDirectory: string;
  readonly request: StartConversationRequest | StartPlanningRequest;
  /** What the agent's profile said when the conversation began; null for a planner. */
  readonly profile: VelquinAgentProfile | null;
  readonly llmProfiles: LlmProfiles;
  skills(): Promise<AgentSkill[]>;
  /** The folder of the project for which the agent keeps notes; null when it keeps none. */
  readonly notedProject: string | null;
  /** For what it writes in folders of the user. */
  readonly noteDraft: NoteDraft;
  /** Null for who works in none. */
  readonly project: AgentProject | null;
  /** Null for who works on a task itself: it has no others, and no user who follows it. */
  readonly runTask: RunTask | null;
  /** Null where this machine has none, or its user wants none. */
  readonly browser: AgentBrowser | null;
  /** Null for who needs none of their tools. */
  readonly mcpServers: KeptMcpServers | null;
  /** Fires on interrupt, deletion and shutdown. What the agent started must end with it. */
  readonly signal: AbortSignal;
  /** Every durable event so far, oldest first. */
  history(): readonly ConversationEvent[];
  /** Resolves once the event is on disk; only then do clients see it. */
  append(event: NewEvent): Promise<ConversationEvent>;
  /** Sends what is not stored: streamed text, its start and abort, and what holds it up. */
  send(
    frame: Extract<StreamFrame, { type: "item_started" | "delta" | "item_aborted" | "error" }>,
  ): void;
  /** Sets the status, stores the change and tells the clients. */
  setStatus(status: ExecutionStatus): Promise<void>;
  /** Adds up the cost and tokens of one call, and tells the clients. */
  recordUsage(usageId: string, usage: ConversationStats["usage_to_metrics"][string]): Promise<void>;
  /** In dollars, over all runs. */
  spent: () => number;
  /** Resolves with the user's decision about the action with this id. */
  waitForConfirmation(actionId: string): Promise<boolean>;
  /**
   * The model that this conversation runs on now, or null for one that is only rehearsed. Throws in
   * words when none can be asked.
   */
  model(): Promise<ModelAccess | null>;
  /** Those that every command gets. */
  secrets(): Promise<Record<string, string>>;
  /** For a command of the conversation: its secrets among the rest. */
  environment(command: string): Promise<Record<string, string>>;
  /** Matches the commands that could read the key with which the user's questions are answered. */
  readonly keyPlaces: RegExp;
  /** Hides every secret that is known now. Needed only before a cut: what is stored or sent gets it anyway. */
  mask: () => SecretMask;
  /** Does the work in the place of a model and our tools, and gives the status at its end. */
  readonly workExternally?: (session: AgentSession) => Promise<ExecutionStatus>;
};

/**
 * Works through everything that the history leaves to do, then sets the closing status ("finished",
 * "error", "stuck"). After an abort the conversation sees to its status, and to what is left open.
 */
export type RunAgent = (session: AgentSession) => Promise<void>;
