/*
 * Stands between the agent and the models: it masks secrets in the prompt, makes the call and
 * records what it used. callModel masks first, so both ways of asking get the masked prompt.
 * recordCall can also be used by itself, for usage that comes from elsewhere.
 */
import { HIDDEN_SECRET } from "../../../server-kit/src/secrets/secret-mask.ts";
import { mapTexts } from "../../../server-kit/src/json/map-texts.ts";
import { askModel } from "../models/ask-model.ts";
import { findKnownModel } from "../models/known-models.ts";
import type { ModelAccess } from "../models/model-access.ts";
import type { ModelAnswer, ModelRequest, ModelUsage, Prompt } from "../models/model-answer.ts";
import type { AgentSession } from "./agent-session.ts";

/** In tokens; 0 when it is not known. */
export const contextWindowOf = (model: string): number => findKnownModel(model)?.contextWindow ?? 0;

/** One call of a model, with its cost and tokens put down under `usageId`. */
export async function callModel(
  session: AgentSession,
  access: ModelAccess,
  usageId: string,
  request: Omit<ModelRequest, "signal">,
): Promise<ModelAnswer> {
  // Words of the user, and histories from before a secret was saved, may still hold it.
  const prompt = hideSecrets(request.prompt, session.mask().hide);
  // An access with its own ask takes a single text, so roles are lost and textsOf drops parts that
  // aren't text. This way returns before recordCall, and its usage is all zeros.
  if (access.ask) {
    const question = prompt.flatMap(textsOf).join("\n\n");
    const text = await access.ask(question, session.signal);
    return { parts: [], text, reasoning: "", isCutOff: false, usage: NOT_TOLD };
  }
  const answer = await askModel(access, { ...request, prompt, signal: session.signal });
  await recordCall(session, usageId, access, answer.usage);
  return answer;
}

const NOT_TOLD: ModelUsage = {
  promptTokens: 0,
  completionTokens: 0,
  cachedTokens: 0,
  cacheWrittenTokens: 0,
  cost: 0,
};

function hideSecrets(prompt: Prompt, hide: (text: string) => string): Prompt {
  // A text in a field named "data" passes unmasked and unchanged.
  const hidden = mapTexts(prompt, (text, field) => (field === "data" ? text : hide(text)));
  // A signed thought that has changed is refused, and with it the whole prompt.
  const isWhole = (part: unknown) => !JSON.stringify(part).includes(HIDDEN_SECRET);
  // Only reasoning that has providerOptions and contains the mask is dropped. Other reasoning
  // stays, with its secrets masked.
  return hidden.map((message) =>
    message.role === "assistant"
      ? {
          ...message,
          content: message.content.filter(
            (part) => part.type !== "reasoning" || !part.providerOptions || isWhole(part),
          ),
        }
      : message,
  );
}

const textsOf = ({ content }: Prompt[number]): string[] =>
  typeof content === "string"
    ? [content]
    : content.flatMap((part) => (part.type === "text" ? [part.text] : []));

/**
 * Counts that the caller leaves out are recorded as 0. Unless perTurnTokens is given, the turn is
 * the sum of both: 1200 prompt and 300 completion tokens make 1500. The limit set in the access
 * goes before the known window of the model.
 */
export async function recordCall(
  session: AgentSession,
  usageId: string,
  { model, maxInputTokens }: Pick<ModelAccess, "model" | "maxInputTokens">,
  usage: Partial<ModelUsage> & { perTurnTokens?: number },
): Promise<void> {
  const {
    promptTokens = 0,
    completionTokens = 0,
    cachedTokens = 0,
    cacheWrittenTokens = 0,
  } = usage;
  await session.recordUsage(usageId, {
    model_name: model,
    accumulated_cost: usage.cost ?? 0,
    max_budget_per_task: null,
    accumulated_token_usage: {
      prompt_tokens: promptTokens,
      completion_tokens: completionTokens,
      cache_read_tokens: cachedTokens,
      cache_write_tokens: cacheWrittenTokens,
      context_window: maxInputTokens ?? contextWindowOf(model),
      per_turn_token: usage.perTurnTokens ?? promptTokens + completionTokens,
    },
  });
}
