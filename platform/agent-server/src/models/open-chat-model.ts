/*
 * Speaks chat completions through the compatible package, and carries a model's thoughts around
 * the trip that the package alone would lose. On the way in, a collector reads them from each
 * chunk or from the whole answer, and leaves them as metadata under `NAME`. On the way out,
 * `toChatPrompt` looks under the same `NAME` in the reasoning parts, so both sides must agree on
 * the shape stored there. It places thoughts and pictures first and joins user messages last,
 * because moving pictures can create a user message right before another.
 */
import type { LanguageModelV3 } from "@ai-sdk/provider";
import {
  type MetadataExtractor,
  OpenAICompatibleChatLanguageModel,
} from "@ai-sdk/openai-compatible";
import { z } from "zod";
import type { ModelAccess } from "./model-access.ts";
import type { Metadata, Prompt } from "./model-answer.ts";

/** Under which the package keeps what is about this form alone. */
const NAME = "openaiCompatible";

const ErrorChunk = z.looseObject({
  error: z.union([z.string(), z.looseObject({ message: z.string() })]),
});

/** The form of chat completions, which nearly every server speaks, and each a bit differently. */
export function openChatModel(
  { baseUrl, model }: { baseUrl: string; model: string },
  { apiKey, headers, reasoningEffort }: ModelAccess,
  fetch: typeof globalThis.fetch,
): LanguageModelV3 {
  // OpenAI's thinking models have another name for the limit.
  const isOpenAi = /(^|\/)(gpt-[5-9]|o\d)/.test(model);
  const cachesOnRequest = baseUrl.includes("//openrouter.ai/") && model.includes("claude");
  return new OpenAICompatibleChatLanguageModel(model, {
    provider: NAME,
    // `path` brings its own slash, so `baseUrl` must end without one.
    url: ({ path }) => baseUrl + path,
    // The profile's headers come last, so an `Authorization` among them replaces the one made from
    // the key.
    headers: () => ({ ...(apiKey && { Authorization: `Bearer ${apiKey}` }), ...headers }),
    fetch,
    includeUsage: true,
    errorStructure: {
      errorSchema: ErrorChunk,
      errorToMessage: ({ error }: z.infer<typeof ErrorChunk>) =>
        typeof error === "string" ? error : error.message,
    },
    metadataExtractor: thoughtExtractor,
    // The limit is taken out and put back under a single name: "openai/gpt-5.5" gets
    // `max_completion_tokens`, "gpt-4o" keeps `max_tokens`. Without a limit neither is sent.
    transformRequestBody: ({ max_tokens, ...body }) => ({
      ...body,
      ...(max_tokens && { [isOpenAi ? "max_completion_tokens" : "max_tokens"]: max_tokens }),
      ...(reasoningEffort && { reasoning_effort: reasoningEffort }),
      ...(cachesOnRequest && { cache_control: { type: "ephemeral" } }),
    }),
  });
}

/**
 * Loose, because fields that aren't named here must also go back to the server.
 */
const Detail = z.looseObject({ type: z.string(), index: z.number().nullish() });
type Detail = z.infer<typeof Detail>;

const Said = z.object({
  reasoning: z.string().nullish(),
  reasoning_details: z.array(Detail).nullish(),
});
const Chunk = z.object({
  choices: z.array(z.object({ delta: Said.nullish(), message: Said.nullish() })).min(1),
});

/** Some want their thoughts back in a field of their own, which the package doesn't know. */
function collectThoughts() {
  // Kept for one answer alone; a collector that served two would mix their thoughts.
  const details: Detail[] = [];
  let isNamedReasoning = false;
  return {
    processChunk(chunk: unknown) {
      // A chunk that doesn't fit, such as one with empty `choices`, adds nothing and raises no
      // error.
      const [choice] = Chunk.safeParse(chunk).data?.choices ?? [];
      const said = choice?.delta ?? choice?.message;
      if (said?.reasoning) isNamedReasoning = true;
      for (const detail of said?.reasoning_details ?? []) addDetail(details, detail);
    },
    buildMetadata(): Metadata | undefined {
      // Details win over the plain field. For the latter a flag is enough, since `placeThoughts`
      // takes the words from the reasoning parts.
      if (details.length > 0) return { [NAME]: { reasoning_details: details as never } };
      return isNamedReasoning ? { [NAME]: { isNamedReasoning } } : undefined;
    },
  };
}

const thoughtExtractor: MetadataExtractor = {
  createStreamExtractor: collectThoughts,
  // A whole answer counts as a single chunk, with `message` in place of `delta`.
  extractMetadata({ parsedBody }) {
    const thoughts = collectThoughts();
    thoughts.processChunk(parsedBody);
    return Promise.resolve(thoughts.buildMetadata());
  },
};

/** They come word by word, and have to go back whole. */
function addDetail(details: Detail[], piece: Detail): void {
  // Pieces of the same type and index grow into one entry: "Let" and " me" become "Let me". One
  // with `data` always starts its own. The copy keeps later additions out of the parsed chunk.
  const last = details.at(-1);
  if (!last || last.type !== piece.type || last.index !== piece.index || piece.data) {
    details.push({ ...piece });
    return;
  }
  for (const [field, value] of Object.entries(piece)) {
    // Text is appended; of other fields the latest value stays, and a null erases nothing.
    const isText = field === "text" || field === "summary";
    if (isText)
      last[field] = `${(last[field] as string | null) ?? ""}${(value as string | null) ?? ""}`;
    else if (value != null) last[field] = value;
  }
}

/** Puts what the package would leave out, or write as text, where such a server looks for it. */
export const toChatPrompt = (prompt: Prompt, model: string): Prompt =>
  joinUserMessages(placeThoughts(prompt, model));

/** Many a local model takes turns strictly, and words only in one piece. */
function joinUserMessages(prompt: Prompt): Prompt {
  const joined: Prompt = [];
  for (const message of prompt) {
    if (message.role !== "user") {
      joined.push(message);
      continue;
    }
    // The message before is taken off and built anew with both contents, so the given prompt stays
    // as it was. "A" with a picture, then "B", become the text "A\n\nB" followed by the picture.
    const last = joined.at(-1);
    const before = last?.role === "user" ? last.content : [];
    if (last?.role === "user") joined.pop();
    const parts = [...before, ...message.content];
    const texts = parts.flatMap((part) => (part.type === "text" ? [part.text] : []));
    const pictures = parts.filter((part) => part.type === "file");
    const text = texts.length > 0 ? [{ type: "text" as const, text: texts.join("\n\n") }] : [];
    joined.push({ role: "user", content: [...text, ...pictures] });
  }
  return joined;
}

function placeThoughts(prompt: Prompt, model: string): Prompt {
  return prompt.flatMap((message) => {
    if (message.role === "tool") return withPicturesBehind(message);
    if (message.role !== "assistant") return [message];
    const thoughts = message.content.filter((part) => part.type === "reasoning");
    const text = thoughts.map((part) => part.text).join("");
    // The first reasoning part that carries something under `NAME` speaks for the whole message.
    const own = thoughts.find((part) => part.providerOptions?.[NAME])?.providerOptions?.[NAME];
    // DeepSeek gets an empty field when a turn has no thoughts to show.
    const isMissed = /deepseek/i.test(model) && !text;
    const field = own?.reasoning_details
      ? { reasoning_details: own.reasoning_details }
      : own?.isNamedReasoning
        ? { reasoning: text }
        : isMissed && { reasoning_content: "" };
    if (!field) return [message];
    // The reasoning parts go, or the thoughts would be sent twice.
    const content = message.content.filter((part) => part.type !== "reasoning");
    return [{ ...message, content, providerOptions: { [NAME]: field } }];
  });
}

type ToolMessage = Extract<Prompt[number], { role: "tool" }>;
type UserContent = Extract<Prompt[number], { role: "user" }>["content"];

/** In this form a result is text alone, so its pictures follow in the user's name. */
function withPicturesBehind(message: ToolMessage): Prompt {
  const pictures: UserContent = [];
  const content = message.content.map((part) => {
    // Results that are plain text or JSON already pass unchanged.
    if (part.type !== "tool-result" || part.output.type !== "content") return part;
    const texts = part.output.value.flatMap((it) => {
      if (it.type === "image-data") pictures.push({ ...it, type: "file" });
      return it.type === "text" ? [it.text] : [];
    });
    return { ...part, output: { type: "text" as const, value: texts.join("\n") } };
  });
  const told = { ...message, content };
  // Pictures of all results wait until the whole tool message is through, because nothing may
  // stand between a call and its results.
  if (pictures.length === 0) return [told];
  const words = { type: "text" as const, text: "[What the tools have shown:]" };
  return [told, { role: "user", content: [words, ...pictures] }];
}
