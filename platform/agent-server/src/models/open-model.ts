/*
 * Turns an endpoint's form into a model of the AI SDK, the provider options for its thoughts, and
 * a function that fits a prompt to it. Three forms share one set of settings and use their
 * provider's package, while the chat form goes through openChatModel and needs no options. The one
 * effort setting is translated for Claude and Gemini by the model's name, since their generations
 * take it in different fields.
 */
import { createAnthropic } from "@ai-sdk/anthropic";
import { createGoogleGenerativeAI } from "@ai-sdk/google";
import { createOpenAI } from "@ai-sdk/openai";
import type { LanguageModelV3, SharedV3ProviderOptions } from "@ai-sdk/provider";
import { markForCache } from "./mark-for-cache.ts";
import type { Endpoint } from "./locate-endpoint.ts";
import type { ModelAccess } from "./model-access.ts";
import type { Prompt } from "./model-answer.ts";
import { openChatModel, toChatPrompt } from "./open-chat-model.ts";

export type OpenModel = {
  model: LanguageModelV3;
  options: SharedV3ProviderOptions;
  /** Gives the prompt what this form wants besides. */
  prepare: (prompt: Prompt) => Prompt;
};

/** Before these it was told how much it may think. */
const LIMITED_CLAUDE = /claude-(2|3|instant)|-4-[0-5]\b|-4(-\d{8})?$/;
/**
 * Budgets for models that take a number of tokens instead of a word.
 */
const THOUGHT_TOKENS: Record<string, number> = {
  low: 2048,
  medium: 8192,
  high: 16_384,
  xhigh: 32_768,
};

/** Opens a model in the form in which its provider knows it best. */
export function openModel(
  { form, baseUrl: baseURL, model }: Endpoint,
  access: ModelAccess,
  fetch: typeof globalThis.fetch,
  { hidesThoughts }: { hidesThoughts: boolean },
): OpenModel {
  // Without one of ours, the packages look for a key in the environment.
  const settings = { baseURL, apiKey: access.apiKey ?? "", headers: access.headers ?? {}, fetch };
  // An empty effort becomes null too, and then no effort is sent at all.
  const effort = access.reasoningEffort || null;
  const asIs = (prompt: Prompt) => prompt;

  switch (form) {
    case "messages":
      return {
        model: createAnthropic(settings)(model),
        options: { anthropic: claudeThoughts(model, effort) },
        prepare: (prompt) => markForCache(prompt),
      };
    case "responses":
      return {
        model: createOpenAI(settings).responses(model),
        options: {
          openai: {
            // Its thoughts come back with the conversation, and stay on no server.
            store: false,
            ...(!hidesThoughts && { reasoningSummary: "auto" }),
            ...(effort && { reasoningEffort: effort }),
          },
        },
        prepare: asIs,
      };
    case "google":
      return {
        model: createGoogleGenerativeAI(settings)(model),
        options: { google: { thinkingConfig: geminiThoughts(model, effort) } },
        prepare: asIs,
      };
    case "chat":
      return {
        model: openChatModel({ baseUrl: baseURL, model }, access, fetch),
        options: {},
        prepare: (prompt) => toChatPrompt(prompt, model),
      };
  }
}

function claudeThoughts(model: string, effort: string | null) {
  if (effort === "none") return { thinking: { type: "disabled" } };
  // "claude-sonnet-4-5" matches and goes on to a fixed budget, while "claude-opus-4-6" doesn't and
  // decides for itself how long to think.
  if (!LIMITED_CLAUDE.test(model)) {
    return {
      thinking: { type: "adaptive", display: "summarized" },
      ...(effort && { effort }),
    };
  }
  // No effort, or one that the table lacks, finds no budget, and the request then says nothing
  // about thoughts.
  const budgetTokens = THOUGHT_TOKENS[effort ?? ""];
  return budgetTokens ? { thinking: { type: "enabled", budgetTokens } } : {};
}

function geminiThoughts(model: string, effort: string | null) {
  if (!/gemini-(2\.5|[3-9])/.test(model)) return {};
  const isLimited = model.includes("gemini-2.5");
  // Newer models have no "none", so they get the least level. A 2.5 model gets a budget instead:
  // "low" gives 2048, and "none", which the table lacks, gives 0.
  const level = effort === "none" ? "minimal" : effort;
  return {
    includeThoughts: true,
    ...(effort && isLimited && { thinkingBudget: THOUGHT_TOKENS[effort] ?? 0 }),
    ...(level && !isLimited && { thinkingLevel: level }),
  };
}
