/** Where a language model answers, the key for it, and what its profile says of it. */
export type ModelAccess = {
  model: string;
  baseUrl: string | null;
  apiKey: string | null;
  /** Set when no endpoint answers, but the conversation's agent itself, a program of its own. */
  ask?: (question: string, signal: AbortSignal) => Promise<string>;
  temperature: number | null;
  topP: number | null;
  stream: boolean;
  reasoningEffort?: string | null;
  /** In tokens. */
  maxInputTokens?: number | null;
  maxOutputTokens?: number | null;
  /** In seconds without a byte. */
  timeout?: number | null;
  /** So often a request that has failed is made again; a busy endpoint is waited for anyway. */
  retries?: number | null;
  headers?: Record<string, string>;
  /** In dollars for each token. They go before the prices that are known. */
  inputPrice?: number | null;
  outputPrice?: number | null;
  /** The user has said that the model can't take pictures. */
  isBlind?: boolean;
};
