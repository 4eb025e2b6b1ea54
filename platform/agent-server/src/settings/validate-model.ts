import type { LlmProfileValidation } from "@velquin/agent-server-client";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { withTimeLimit } from "../../../server-kit/src/with-time-limit.ts";
import type { ModelAccess } from "../models/model-access.ts";
import { completeChat } from "../agent/chat-completions.ts";
import { AgentFailure } from "../agent/chat-model.ts";

/** Below the 30 s that the page waits, so that it gets an answer. */
const limitMs = 25_000;

/** What says nothing about the configuration, such as a busy endpoint, is no verdict but an error. */
const inconclusive: Record<string, number> = {
  LLMRateLimitError: 429,
  LLMServiceUnavailableError: 502,
};

/** Tries a model with the smallest of questions. */
export async function validateModel(
  access: ModelAccess,
  clientGone: AbortSignal,
): Promise<LlmProfileValidation> {
  const signal = withTimeLimit(clientGone, limitMs);
  try {
    await completeChat(access, { messages: [{ role: "user", content: "Say OK." }], signal }, 0);
    return { valid: true };
  } catch (error) {
    if (signal.aborted) throw new ApiError(504, "The model's endpoint did not answer in time.");
    if (!(error instanceof AgentFailure)) throw error;
    const status = inconclusive[error.code];
    if (status) throw new ApiError(status, error.message);
    // Who has just typed an address needs to know what was found there.
    const isUnreachable = error.code === "LLMConnectionError";
    const message = isUnreachable ? error.message : error.detail;
    return { valid: false, error: { type: error.code, message } };
  }
}
