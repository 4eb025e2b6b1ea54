import { mapTexts } from "../../../server-kit/src/json/map-texts.ts";
import type { ModelAccess } from "../models/model-access.ts";
import type { AgentSession } from "./agent-session.ts";
import { completeChat } from "./chat-completions.ts";
import type { ChatAnswer, ChatRequest, ChatUsage } from "./chat-model.ts";

/** Endpoints do not tell how much a model can hold. */
const CONTEXT_WINDOWS: [pattern: RegExp, tokens: number][] = [
  [/^rehearsal/, 128_000],
  [/claude/, 200_000],
  [/gpt-[56]/, 400_000],
  [/gpt-4\.1|gemini-[23]/, 1_000_000],
  [/\bo[34]\b/, 200_000],
  [/gpt-4o|llama-3\.1|deepseek/i, 128_000],
  [/glm-/, 200_000],
];

const NOT_TOLD = { promptTokens: 0, completionTokens: 0, cachedTokens: 0, cost: 0 };

/** In tokens; 0 when it is not known. */
export function contextWindowOf(model: string): number {
  return CONTEXT_WINDOWS.find(([pattern]) => pattern.test(model))?.[1] ?? 0;
}

/** One call of a model, with its cost and tokens put down under `usageId`. */
export async function callModel(
  session: AgentSession,
  access: ModelAccess,
  usageId: string,
  request: Omit<ChatRequest, "signal">,
): Promise<ChatAnswer> {
  // Words of the user, and histories from before a secret was saved, may still hold it.
  const { hide } = session.mask();
  const messages = mapTexts(request.messages, (text, field) =>
    field === "url" ? text : hide(text),
  );
  if (access.ask) {
    const question = messages
      .flatMap(({ content }) => (typeof content === "string" ? [content] : []))
      .join("\n\n");
    const text = await access.ask(question, session.signal);
    return { text, reasoning: "", toolCalls: [], usage: NOT_TOLD };
  }
  const answer = await completeChat(access, { ...request, messages, signal: session.signal });
  await recordCall(session, usageId, access.model, answer.usage);
  return answer;
}

export async function recordCall(
  session: AgentSession,
  usageId: string,
  model: string,
  usage: Partial<ChatUsage> & { perTurnTokens?: number },
): Promise<void> {
  const { promptTokens = 0, completionTokens = 0, cachedTokens = 0, cost = 0 } = usage;
  await session.recordUsage(usageId, {
    model_name: model,
    accumulated_cost: cost,
    max_budget_per_task: null,
    accumulated_token_usage: {
      prompt_tokens: promptTokens,
      completion_tokens: completionTokens,
      cache_read_tokens: cachedTokens,
      cache_write_tokens: 0,
      context_window: contextWindowOf(model),
      per_turn_token: usage.perTurnTokens ?? promptTokens + completionTokens,
    },
  });
}
