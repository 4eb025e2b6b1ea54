import type { ToolCall, ToolDescription } from "@velquin/agent-server-client";

export type ChatPart =
  { type: "text"; text: string } | { type: "image_url"; image_url: { url: string } };

export type ChatMessage =
  | { role: "system"; content: string }
  | { role: "user"; content: string | ChatPart[] }
  | { role: "assistant"; content: string | null; tool_calls?: ToolCall[] }
  | { role: "tool"; tool_call_id: string; content: string };

export type ChatUsage = {
  promptTokens: number;
  completionTokens: number;
  cachedTokens: number;
  /** In dollars; 0 when the endpoint does not tell. */
  cost: number;
};

export type ChatAnswer = {
  text: string;
  reasoning: string;
  toolCalls: ToolCall[];
  usage: ChatUsage;
};

export type ChatRequest = {
  messages: ChatMessage[];
  tools?: ToolDescription[];
  signal: AbortSignal;
  onDelta?: (kind: "reasoning" | "text", content: string) => void;
  /** What came so far is void: the request is made once more. */
  onRetry?: () => void;
};

/** In characters, with all thoughts and calls. No model writes that much, and no page could show it. */
export const MAX_ANSWER_LENGTH = 2_000_000;

/** An end of the run that its user has to know about. */
export class AgentFailure extends Error {
  readonly code: string;
  /** What its conversation shows: the message, or the key of a text in the user's language. */
  readonly detail: string;

  constructor(code: string, message: string, detail = message) {
    super(message);
    this.name = "AgentFailure";
    this.code = code;
    this.detail = detail;
  }
}

/** A rough count, four characters to a token. Pictures are left out. */
export function estimateTokens(messages: readonly ChatMessage[]): number {
  const text = JSON.stringify(messages, (key, value) => (key === "url" ? "" : value));
  return Math.ceil(text.length / 4);
}
