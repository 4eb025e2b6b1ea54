import { EndpointFailure, TOO_LONG } from "../models/endpoint-failure.ts";
import type { Prompt } from "../models/model-answer.ts";

/** In characters. */
const FIRST_LIMIT = 32_000;
const LAST_LIMIT = 500;

export const isTooLong = (error: unknown): boolean =>
  error instanceof EndpointFailure && error.code === TOO_LONG;

/** Asks with ever shorter texts in the prompt until the model takes it. */
export async function askShortened<Answer>(
  prompt: Prompt,
  ask: (prompt: Prompt) => Promise<Answer>,
): Promise<Answer> {
  for (let limit = Infinity; ; limit = Math.min(limit / 2, FIRST_LIMIT)) {
    try {
      return await ask(limit === Infinity ? prompt : shorten(prompt, limit));
    } catch (error) {
      if (!isTooLong(error) || limit < LAST_LIMIT) throw error;
    }
  }
}

/** The system prompt, and what the model has written itself, stay as they are. */
function shorten(prompt: Prompt, limit: number): Prompt {
  const cut = (text: string) =>
    text.length <= limit
      ? text
      : `${text.slice(0, limit / 2)}\n[… left out …]\n${text.slice(-limit / 2)}`;
  return prompt.map((message): Prompt[number] => {
    if (message.role === "user") {
      const content = message.content.map((part) =>
        part.type === "text" ? { ...part, text: cut(part.text) } : part,
      );
      return { ...message, content };
    }
    if (message.role !== "tool") return message;
    const content = message.content.map((part) =>
      part.type === "tool-result" && part.output.type === "text"
        ? { ...part, output: { ...part.output, value: cut(part.output.value) } }
        : part,
    );
    return { ...message, content };
  });
}
