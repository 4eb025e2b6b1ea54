/*
 * Repeats a call with ever smaller user texts and tool results while the model finds the prompt
 * too long. Each round cuts the original prompt anew, so cuts don't pile up.
 */
import { EndpointFailure, TOO_LONG } from "../models/endpoint-failure.ts";
import type { Prompt } from "../models/model-answer.ts";

/** In characters. */
const SHORTEST = 500;

export const isTooLong = (error: unknown): boolean =>
  error instanceof EndpointFailure && error.code === TOO_LONG;

/** Asks with ever shorter texts in the prompt, the longest first, until the model takes it. */
export async function askShortened<Answer>(
  prompt: Prompt,
  ask: (prompt: Prompt) => Promise<Answer>,
): Promise<Answer> {
  let longest = 0;
  changeTexts(prompt, (text) => {
    longest = Math.max(longest, text.length);
    return text;
  });
  // With a longest text of 4000, the rounds use it whole, then limits of 2000, 1000, 500 and 250.
  // The check below ends it there, since 250 is under SHORTEST.
  for (let limit = Infinity; ; limit = Math.min(limit, longest) / 2) {
    try {
      return await ask(changeTexts(prompt, (text) => cut(text, limit)));
    } catch (error) {
      if (!isTooLong(error) || Math.min(limit, longest) < SHORTEST) throw error;
    }
  }
}

/**
 * Keeps the beginning and the end: a limit of 1000 leaves 500 characters of each, plus the marker,
 * so the result is slightly longer than the limit.
 */
const cut = (text: string, limit: number): string =>
  text.length <= limit
    ? text
    : `${text.slice(0, limit / 2)}\n[… left out …]\n${text.slice(-limit / 2)}`;

/** The system prompt, and what the model has written itself, stay as they are. */
function changeTexts(prompt: Prompt, change: (text: string) => string): Prompt {
  return prompt.map((message): Prompt[number] => {
    if (message.role === "user") {
      const content = message.content.map((part) =>
        part.type === "text" ? { ...part, text: change(part.text) } : part,
      );
      return { ...message, content };
    }
    if (message.role !== "tool") return message;
    const content = message.content.map((part) =>
      part.type === "tool-result" && part.output.type === "text"
        ? { ...part, output: { ...part.output, value: change(part.output.value) } }
        : part,
    );
    return { ...message, content };
  });
}
