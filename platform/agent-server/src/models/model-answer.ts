import type { LanguageModelV3Prompt, SharedV3ProviderMetadata } from "@ai-sdk/provider";
import type { ToolDescription } from "@velquin/agent-server-client";

export type Prompt = LanguageModelV3Prompt;
/** What a provider wants back as it gave it, with the part that it belongs to. */
export type Metadata = SharedV3ProviderMetadata;

export type ModelRequest = {
  prompt: Prompt;
  tools?: ToolDescription[];
  signal: AbortSignal;
  onDelta?: (kind: "reasoning" | "text", content: string) => void;
  /** What came so far is void: the request is made once more. */
  onRetry?: () => void;
};

export type AnswerPart = { metadata?: Metadata | undefined } & (
  { type: "reasoning" | "text"; text: string } | { type: "call"; name: string; arguments: string }
);

export type ModelUsage = {
  /** All of the prompt, also what was cached. */
  promptTokens: number;
  completionTokens: number;
  cachedTokens: number;
  cacheWrittenTokens: number;
  /** In dollars; null when nobody knows. */
  cost: number | null;
};

export type ModelAnswer = {
  /** In the order in which they came. */
  parts: AnswerPart[];
  /** All words in one, and all thoughts. */
  text: string;
  reasoning: string;
  /** At the limit for what the model may write at once. */
  isCutOff: boolean;
  usage: ModelUsage;
};

/** In characters, with all thoughts and calls. No model writes that much, and no page could show it. */
export const MAX_ANSWER_LENGTH = 2_000_000;

/** A question without a history. */
export const asPrompt = (text: string): Prompt => [
  { role: "user", content: [{ type: "text", text }] },
];
