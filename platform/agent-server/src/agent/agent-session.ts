import type {
  ConversationEvent,
  ConversationStats,
  ExecutionStatus,
  StartConversationRequest,
  StartPlanningRequest,
  StreamFrame,
} from "@velquin/agent-server-client";
import type { SecretMask } from "./secret-mask.ts";

/** An event as its author writes it; the log adds `timestamp`, and `id` when it is missing. */
export type NewEvent = ConversationEvent extends infer Event
  ? Event extends ConversationEvent
    ? Omit<Event, "id" | "timestamp" | "parent_id"> & { id?: string }
    : never
  : never;

/** Where a language model answers, and the key for it. */
export type ModelAccess = {
  model: string;
  baseUrl: string | null;
  apiKey: string | null;
  /** Set when no endpoint answers, but the conversation's agent itself, a program of its own. */
  ask?: (question: string, signal: AbortSignal) => Promise<string>;
  temperature: number | null;
  topP: number | null;
  stream: boolean;
};

/** What a conversation offers to the agent that works in it. */
export type AgentSession = {
  readonly conversationId: string;
  readonly workingDirectory: string;
  readonly request: StartConversationRequest | StartPlanningRequest;
  /** What the agent profile adds to the system prompt. */
  readonly profileInstructions?: string | null;
  /** Fires on interrupt, deletion and shutdown. What the agent started must end with it. */
  readonly signal: AbortSignal;
  /** Every durable event so far, oldest first. */
  history(): readonly ConversationEvent[];
  /** Resolves once the event is on disk; only then do clients see it. */
  append(event: NewEvent): Promise<ConversationEvent>;
  /** Sends what is not stored: streamed text, and its start and abort. */
  send(frame: Extract<StreamFrame, { type: "item_started" | "delta" | "item_aborted" }>): void;
  /** Sets the status, stores the change and tells the clients. */
  setStatus(status: ExecutionStatus): Promise<void>;
  /** Adds up the cost and tokens of one call, and tells the clients. */
  recordUsage(usageId: string, usage: ConversationStats["usage_to_metrics"][string]): Promise<void>;
  /** Resolves with the user's decision about the action that waits. */
  waitForConfirmation(): Promise<boolean>;
  /** The model that this conversation runs on now, or null when none is configured. */
  model(): Promise<ModelAccess | null>;
  /** The conversation's secrets, as environment variables for its commands. */
  environment(): Promise<Record<string, string>>;
  /** Hides every secret that is known now. Needed only before a cut: what is stored or sent gets it anyway. */
  mask: () => SecretMask;
  /** Does the work in the place of a model and our tools, and gives the status at its end. */
  readonly workExternally?: (session: AgentSession) => Promise<ExecutionStatus>;
};

/**
 * Works through everything that the history leaves to do, then sets the closing status ("finished",
 * "error", "stuck"). On abort it only cleans up: the conversation sets that status itself.
 */
export type RunAgent = (session: AgentSession) => Promise<void>;
