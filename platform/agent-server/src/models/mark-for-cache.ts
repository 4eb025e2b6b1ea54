import type { Prompt } from "./model-answer.ts";

const MARK = { anthropic: { cacheControl: { type: "ephemeral" } } };

/**
 * Claude keeps what is marked: the system prompt, and the conversation so far. The end of the prompt
 * before is marked once more, because it looks only 20 parts back for one.
 */
export function markForCache(prompt: Prompt): Prompt {
  const marked = new Set(
    prompt
      .flatMap(({ role }, index) => (role === "user" || role === "tool" ? [index] : []))
      .slice(-2),
  );
  return prompt.map((message, index) =>
    message.role === "system" || marked.has(index)
      ? { ...message, providerOptions: { ...message.providerOptions, ...MARK } }
      : message,
  );
}
