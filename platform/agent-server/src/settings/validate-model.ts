import type { LlmProfileValidation, ToolDescription } from "@velquin/agent-server-client";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { withTimeLimit } from "../../../server-kit/src/with-time-limit.ts";
import type { ModelAccess } from "../models/model-access.ts";
import { askModel } from "../models/ask-model.ts";
import { asPrompt } from "../models/model-answer.ts";
import { AgentFailure } from "../agent-failure.ts";

/** Below the 30 s that the page waits, so that it gets an answer. */
const limitMs = 25_000;

/** What says nothing about the configuration, such as a busy endpoint, is no verdict but an error. */
const inconclusive: Record<string, number> = {
  LLMRateLimitError: 429,
  LLMServiceUnavailableError: 502,
};

/** Some models talk, and refuse an agent's first request. */
const ANY_TOOL: ToolDescription = {
  type: "function",
  function: {
    name: "look",
    description: "Looks around",
    parameters: { type: "object", properties: {} },
  },
};

/** Tries a model with the smallest of questions. */
export async function validateModel(
  access: ModelAccess,
  clientGone: AbortSignal,
): Promise<LlmProfileValidation> {
  const signal = withTimeLimit(clientGone, limitMs);
  try {
    const question = { prompt: asPrompt("Say OK."), tools: [ANY_TOOL], signal };
    await askModel(access, question, { firstPauseMs: 0, busyMs: 0 });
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
