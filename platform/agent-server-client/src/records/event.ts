/**
 * Describes the events that make up a conversation, from messages and tool calls to errors, hooks
 * and reactions. `Event` gives them their common fields and a literal `kind`, and
 * `ConversationEvent` joins them into a union, so a check of `kind` reveals the fields of that one
 * event. Tool events refer to each other by ids rather than by nesting. The module holds types
 * only, so nothing here checks at run time what a server really sent.
 */
export type TextPart = { type: "text"; text: string };
export type ImagePart = { type: "image"; image_urls: string[] };
export type ContentPart = TextPart | ImagePart;

export type EventSource = "agent" | "user" | "environment" | "system" | "hook";

export type SecurityRisk = "UNKNOWN" | "LOW" | "MEDIUM" | "HIGH";

/**
 * What an answer held besides words and calls. Thoughts go back to the model that had them alone, with
 * whatever its provider wants back as it gave it: for them, the words or the call that follows.
 */
export type ThinkingBlock = {
  /**
   * Any block may carry these two fields, but `thinking` can be read only once `type` is known to
   * be "thinking".
   */
  model?: string;
  provider_metadata?: Record<string, Record<string, unknown>>;
} & ({ type: "thinking"; thinking: string } | { type: "text" | "call" });

export type LlmMessage = {
  role: "user" | "assistant";
  content: ContentPart[];
  reasoning_content?: string;
  thinking_blocks?: ThinkingBlock[];
};

export type ToolCall = {
  id: string;
  type: "function";
  /**
   * `arguments` is one string, not an object, so it has to be parsed before a single argument can
   * be read.
   */
  function: { name: string; arguments: string };
};

/** The fields of a tool's action or observation depend on the tool; `kind` names the shape. */
export type ToolRecord = { kind: string } & Record<string, unknown>;

export type ToolDescription = {
  title?: string;
  annotations?: { title?: string };
  type: "function";
  function: { name: string; description: string; parameters: Record<string, unknown> };
};

/**
 * `Kind` must be a literal: with plain `string`, checking `kind` would no longer narrow the union.
 */
type Event<Kind extends string, Fields> = {
  id: string;
  timestamp: string;
  source: EventSource;
  kind: Kind;
  parent_id?: string;
} & Fields;

export type CriticResult = { score: number; metadata?: Record<string, unknown> };

export type MessageEvent = Event<
  "MessageEvent",
  {
    llm_message: LlmMessage;
    sender?: string;
    activated_skills: string[];
    extended_content: TextPart[];
    critic_result?: CriticResult;
  }
>;

export type ActionEvent = Event<
  "ActionEvent",
  {
    action: ToolRecord;
    tool_name: string;
    tool_call_id: string;
    tool_call?: ToolCall;
    llm_response_id?: string;
    summary?: string;
    security_risk: SecurityRisk;
    thought: TextPart[];
    reasoning_content?: string;
    thinking_blocks: ThinkingBlock[];
    critic_result?: CriticResult;
  }
>;

/**
 * Shares `tool_call_id` with the action, the rejection and the agent's error. The error has no
 * `action_id`, so code that matches every outcome to its call has to use `tool_call_id`.
 */
export type ObservationEvent = Event<
  "ObservationEvent",
  { action_id: string; tool_name: string; tool_call_id: string; observation: ToolRecord }
>;

export type UserRejectObservation = Event<
  "UserRejectObservation",
  { action_id: string; tool_name: string; tool_call_id: string; rejection_reason: string }
>;

export type ErrorClassification = { kind: string; error_id?: string };

export type AgentErrorEvent = Event<
  "AgentErrorEvent",
  {
    tool_name: string;
    tool_call_id: string;
    error: string;
    classification?: ErrorClassification;
    tool_call?: ToolCall;
    llm_response_id?: string;
    thinking_blocks?: ThinkingBlock[];
  }
>;

export type SystemPromptEvent = Event<
  "SystemPromptEvent",
  { system_prompt: TextPart; dynamic_context?: TextPart; tools: ToolDescription[] }
>;

/**
 * Any string can be the key, and the type ties no value to it, so check `value` before use.
 */
export type ConversationStateUpdateEvent = Event<
  "ConversationStateUpdateEvent",
  { key: string; value: unknown }
>;

/**
 * Two kinds share this shape; a check for only one of them misses the other.
 */
export type ConversationErrorEvent = Event<
  "ConversationErrorEvent" | "ServerErrorEvent",
  { detail: string; code: string; classification?: ErrorClassification }
>;

export type HookExecutionEvent = Event<
  "HookExecutionEvent",
  {
    hook_event_type: string;
    tool_name?: string;
    hook_command: string;
    success: boolean;
    blocked: boolean;
    exit_code: number;
    reason?: string;
    additional_context?: string;
    error?: string;
    stdout?: string;
    stderr?: string;
  }
>;

/**
 * Holds call, progress and result in one record, where other tools have an action and a separate
 * observation. The kind is spelt "ACP", unlike the type's name.
 */
export type AcpToolCallEvent = Event<
  "ACPToolCallEvent",
  {
    tool_call_id: string;
    tool_kind: string;
    title: string;
    status: "pending" | "in_progress" | "completed" | "failed";
    is_error: boolean;
    raw_input?: unknown;
    raw_output?: unknown;
    content: unknown[];
  }
>;

/**
 * Intersecting with `unknown` adds nothing, so only the common fields are typed. The kind has no
 * "Event" at its end.
 */
export type CondensationEvent = Event<"Condensation", unknown>;

export type ReactionEvent = Event<
  "ReactionEvent",
  { target_event_id: string; emoji: string; removed: boolean }
>;

export type MessageEditEvent = Event<"MessageEditEvent", { target_event_id: string; text: string }>;

/**
 * Compare `option_index` with null: a plain truth test would take index 0 for no choice.
 */
export type AskUserAnswerEvent = Event<
  "AskUserAnswerEvent",
  { ask_id: string; option_index: number | null; option_label: string | null; text: string | null }
>;

/**
 * A new event type must be added here too, or code that narrows by `kind` won't know it.
 */
export type ConversationEvent =
  | MessageEvent
  | ActionEvent
  | ObservationEvent
  | UserRejectObservation
  | AgentErrorEvent
  | SystemPromptEvent
  | ConversationStateUpdateEvent
  | ConversationErrorEvent
  | HookExecutionEvent
  | AcpToolCallEvent
  | CondensationEvent
  | ReactionEvent
  | MessageEditEvent
  | AskUserAnswerEvent;
