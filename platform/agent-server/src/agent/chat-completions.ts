/*
 * Sends a conversation to an endpoint and gathers its streamed or whole reply into one ChatAnswer.
 * completeChat owns the attempts: each runs requestAnswer, which finds the address, posts the
 * request and feeds a fresh collector. Failures become an EndpointFailure, made by refusal from a
 * bad status or by explain from a thrown error, and its transient flag tells whether another
 * attempt is worthwhile. One limit on bytes and one on collected characters stop an endless reply.
 * The request's signal ends calls and pauses alike.
 */
import { setTimeout as sleep } from "node:timers/promises";
import { EventSourceParserStream } from "eventsource-parser/stream";
import { z } from "zod";
import type { ToolCall } from "@velquin/agent-server-client";
import type { ModelAccess } from "../models/model-access.ts";
import {
  AgentFailure,
  type ChatAnswer,
  type ChatRequest,
  MAX_ANSWER_LENGTH,
} from "./chat-model.ts";

/** Where a provider answers when no other address is configured. */
const PROVIDER_ADDRESSES: Record<string, string> = {
  anthropic: "https://api.anthropic.com/v1",
  openai: "https://api.openai.com/v1",
  openrouter: "https://openrouter.ai/api/v1",
  sambanova: "https://api.sambanova.ai/v1",
};
/**
 * The last one has no address above: its prefix is cut off like the others, but it needs a base
 * URL.
 */
const PROVIDERS = new Set([...Object.keys(PROVIDER_ADDRESSES), "velquin"]);

/** Texts that the page has in every language, for when the endpoint has no words of its own. */
const KEY_REFUSED = "STATUS$ERROR_LLM_AUTHENTICATION";
const UNAVAILABLE = "STATUS$ERROR_LLM_SERVICE_UNAVAILABLE";

/**
 * Doubled after each failure: five attempts have pauses of 1, 2, 4 and 8 seconds between them,
 * unless the endpoint names its own.
 */
const FIRST_PAUSE_MS = 1000;
const ATTEMPTS = 5;
const REFUSAL_MS = 5000;

/** More than any answer takes, also one that comes letter by letter. */
const MAX_ANSWER_BYTES = 100_000_000;

/**
 * Each field may be missing or null, since a piece brings only what is new.
 */
const Fragment = z.object({
  content: z.string().nullish(),
  reasoning_content: z.string().nullish(),
  reasoning: z.string().nullish(),
  tool_calls: z
    .array(
      z.object({
        index: z.number().nullish(),
        id: z.string().nullish(),
        function: z.object({ name: z.string().nullish(), arguments: z.string().nullish() }),
      }),
    )
    .nullish(),
});

/**
 * Takes the error as a plain text or as an object with a message, and makes a plain text of both.
 */
const Refusal = z.object({
  error: z.union([z.string(), z.object({ message: z.string() }).transform((it) => it.message)]),
});

/** One piece of a streamed answer, or a whole one that came at once. */
const Chunk = z.object({
  choices: z
    .array(
      z.object({
        delta: Fragment.nullish(),
        message: Fragment.nullish(),
        finish_reason: z.string().nullish(),
      }),
    )
    .nullish(),
  usage: z
    .object({
      prompt_tokens: z.number().nullish(),
      completion_tokens: z.number().nullish(),
      prompt_tokens_details: z.object({ cached_tokens: z.number().nullish() }).nullish(),
      cost: z.number().nullish(),
    })
    .nullish(),
});

/** Many an address answers with JSON, but only an endpoint of this form with a choice. */
const WholeAnswer = z.object({ choices: z.array(z.unknown()).min(1) });

/** Asks any endpoint of the common chat-completions form, patiently as long as it may recover. */
export async function completeChat(
  access: ModelAccess,
  request: ChatRequest,
  firstPauseMs = FIRST_PAUSE_MS,
): Promise<ChatAnswer> {
  // The loop has no condition of its own; it ends by returning an answer or by throwing.
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await requestAnswer(access, request);
    } catch (error) {
      // Has to come first: explain would take an abort for a lost connection, which is transient.
      request.signal.throwIfAborted();
      const failure = error instanceof EndpointFailure ? error : explain(access, error);
      if (!failure.transient || attempt === ATTEMPTS) throw failure;
      // Tells the listener that what onDelta has brought so far belongs to an attempt that is
      // given up.
      request.onRetry?.();
      const pause = failure.retryAfterMs ?? firstPauseMs * 2 ** (attempt - 1);
      await sleep(pause, undefined, { signal: request.signal });
    }
  }
}

async function requestAnswer(access: ModelAccess, request: ChatRequest): Promise<ChatAnswer> {
  const { baseUrl, model } = locateEndpoint(access);
  // The fetch facility would refuse it too, and tell the key in doing so.
  if (access.apiKey && !/^[\x21-\x7e]+$/.test(access.apiKey)) {
    // Not transient, since the same key would fail each time.
    throw new EndpointFailure(
      "LLMAuthenticationError",
      "The API key has characters that no key has, such as a line break. Copy it anew into the LLM profile.",
    );
  }
  // Settings are left out when they are null, but a temperature of 0 is sent. Without a key there
  // is no Authorization header.
  const answered = await fetch(`${baseUrl}/chat/completions`, {
    method: "POST",
    headers: {
      "Content-Type": "application/json",
      ...(access.apiKey && { Authorization: `Bearer ${access.apiKey}` }),
    },
    body: JSON.stringify({
      model,
      messages: request.messages,
      ...(request.tools?.length && { tools: request.tools }),
      ...(access.temperature !== null && { temperature: access.temperature }),
      ...(access.topP !== null && { top_p: access.topP }),
      ...(access.stream && { stream: true, stream_options: { include_usage: true } }),
    }),
    signal: request.signal,
  });
  // Wrapped before the status is looked at, so the text of a refusal is limited too. From here on,
  // read only response, since the body of answered is taken.
  const response = withLimit(answered);
  if (!response.ok) throw await refusal(access, response);

  const answer = collectAnswer(request);
  // Some endpoints answer at once although a stream was asked for.
  if (!response.body || !response.headers.get("Content-Type")?.includes("event-stream")) {
    const whole: unknown = await response.json();
    // Goes before the check for choices, so that an error sent as JSON is told in the endpoint's
    // own words. Other JSON such as {"status":"ok"} passes here without effect, and is refused by
    // WholeAnswer.
    answer.add(whole);
    WholeAnswer.parse(whole);
    return answer.finish();
  }
  const events = response.body
    .pipeThrough(new TextDecoderStream())
    .pipeThrough(new EventSourceParserStream());
  for await (const { data } of events) {
    if (data === "[DONE]") return answer.finish();
    answer.add(JSON.parse(data));
  }
  // A stream may end without [DONE] if a finish_reason has come. Otherwise this plain Error
  // becomes a transient failure, and the question is asked again.
  if (!answer.isComplete()) throw new Error("The answer broke off.");
  return answer.finish();
}

const endless = () =>
  new EndpointFailure(
    "LLMBadAnswerError",
    "The model's endpoint has sent far more than an answer, and was cut off. Try another model, or check the base URL.",
  );

/** An endpoint that never stops would fill the memory that all conversations share. */
function withLimit(response: Response): Response {
  if (!response.body) return response;
  let size = 0;
  const limited = new TransformStream<Uint8Array, Uint8Array>({
    transform(chunk, controller) {
      size += chunk.length;
      // Throwing here breaks the stream, so whoever reads the body gets this very failure.
      if (size > MAX_ANSWER_BYTES) throw endless();
      controller.enqueue(chunk);
    },
  });
  // The old response serves as the settings of the new one, which keeps its status and headers.
  return new Response(response.body.pipeThrough(limited), response);
}

export function locateEndpoint({ baseUrl, model }: ModelAccess): {
  baseUrl: string;
  model: string;
} {
  // "openrouter/a/b" is sent as "a/b". With an unknown first part, such as "x/y", the name stays
  // whole and a base URL is needed.
  const [provider = "", ...name] = model.split("/");
  const isPrefixed = name.length > 0 && PROVIDERS.has(provider);
  const address = baseUrl ?? PROVIDER_ADDRESSES[provider];
  if (!address) {
    throw new EndpointFailure(
      "LLMConfigurationError",
      `The model "${model}" needs a base URL. Enter one in its LLM profile.`,
    );
  }
  const url = URL.canParse(address) ? new URL(address) : null;
  // Fetch refuses addresses that contain a user name or password, so they are turned away here
  // with a clearer message.
  if (!url || !/^https?:$/.test(url.protocol) || url.username || url.password) {
    throw new EndpointFailure(
      "LLMConfigurationError",
      'The base URL must be a web address such as "https://host/v1", without a user name.',
    );
  }
  // Slashes at the end are removed, since a path that begins with one is appended.
  return { baseUrl: address.replace(/\/+$/, ""), model: isPrefixed ? name.join("/") : model };
}

/**
 * Holds the state of one attempt. Pieces must be added in the order of their arrival, since texts
 * and arguments are simply joined.
 */
function collectAnswer(request: ChatRequest) {
  const answer: ChatAnswer = {
    text: "",
    reasoning: "",
    toolCalls: [],
    usage: { promptTokens: 0, completionTokens: 0, cachedTokens: 0, cost: 0 },
  };
  const callsByIndex = new Map<number, ToolCall>();
  let complete = false;
  let length = 0;

  // Text, reasoning, and the names and arguments of tools share one total, checked before a piece
  // is kept or passed on.
  function count(...pieces: (string | null | undefined)[]): void {
    for (const piece of pieces) length += piece?.length ?? 0;
    if (length > MAX_ANSWER_LENGTH) throw endless();
  }

  return {
    add(data: unknown): void {
      // Chunk would accept an object that has only an error, as none of its fields is required, so
      // a refusal has to be sought first.
      const refused = Refusal.safeParse(data);
      if (refused.success) throw new StreamedRefusal(refused.data.error);
      const { choices, usage } = Chunk.parse(data);
      // Replaces what came before instead of adding to it, so the last report counts. It stands
      // before the return below because the piece with the usage may have no choice.
      if (usage) {
        answer.usage = {
          promptTokens: usage.prompt_tokens ?? 0,
          completionTokens: usage.completion_tokens ?? 0,
          cachedTokens: usage.prompt_tokens_details?.cached_tokens ?? 0,
          cost: usage.cost ?? 0,
        };
      }
      const choice = choices?.[0];
      if (choice?.finish_reason) complete = true;
      // Pieces of a stream come as delta, a whole answer as message.
      const fragment = choice?.delta ?? choice?.message;
      if (!fragment) return;

      const reasoning = fragment.reasoning_content ?? fragment.reasoning;
      count(reasoning, fragment.content);
      if (reasoning) {
        answer.reasoning += reasoning;
        request.onDelta?.("reasoning", reasoning);
      }
      if (fragment.content) {
        answer.text += fragment.content;
        request.onDelta?.("text", fragment.content);
      }
      for (const part of fragment.tool_calls ?? []) {
        count(part.function.name, part.function.arguments);
        // Without an index, a name begins a new call.
        const index = part.index ?? callsByIndex.size - (part.function.name ? 0 : 1);
        // Without indexes, the first name gets 0, a nameless piece after it 1 - 1 = 0 and so joins
        // that call, and the next name gets 1.
        let call = callsByIndex.get(index);
        if (!call) {
          call = { id: part.id ?? "", type: "function", function: { name: "", arguments: "" } };
          callsByIndex.set(index, call);
        }
        call.function.name += part.function.name ?? "";
        call.function.arguments += part.function.arguments ?? "";
      }
    },
    isComplete: () => complete,
    // Calls are listed in the order in which they first appeared. Their arguments are still
    // unparsed text.
    finish: (): ChatAnswer => ({ ...answer, toolCalls: [...callsByIndex.values()] }),
  };
}

/** What an endpoint says of its failure in the middle of an answer. */
class StreamedRefusal extends Error {}

/**
 * Adds to a failure whether asking again may help, and after how long. Unless told otherwise, it
 * is final.
 */
class EndpointFailure extends AgentFailure {
  readonly transient: boolean;
  readonly retryAfterMs: number | undefined;

  constructor(
    code: string,
    message: string,
    more: { detail?: string; transient?: boolean; retryAfterMs?: number } = {},
  ) {
    super(code, message, more.detail);
    this.transient = more.transient ?? false;
    this.retryAfterMs = more.retryAfterMs;
  }
}

function explain({ baseUrl, model, apiKey }: ModelAccess, error: unknown): EndpointFailure {
  const endpoint = baseUrl ?? model;
  // These come from replies that are no JSON or have the wrong form. Asking again wouldn't change
  // the address, so the failure is final.
  if (error instanceof SyntaxError || error instanceof z.ZodError) {
    return new EndpointFailure(
      "LLMBadAnswerError",
      `What answers at ${endpoint} is no chat-completions endpoint. Check the base URL (most end in "/v1").`,
    );
  }
  // The fetch facility hides the reason, such as a refused connection, in the cause.
  const reason = error instanceof Error && error.cause instanceof Error ? error.cause : error;
  // One that stands for the failures of several addresses has no words of its own.
  const [first]: unknown[] = reason instanceof AggregateError ? reason.errors : [reason];
  const words = first instanceof Error ? first.message : String(first);
  // Whatever else was thrown counts as transient. The general text is left out for a
  // StreamedRefusal, which brings the endpoint's own words.
  return new EndpointFailure(
    "LLMConnectionError",
    `The model's endpoint at ${endpoint} can't be reached, or broke off. Check the base URL in the LLM profile. ${withoutKey(words, apiKey)}`,
    { transient: true, ...(!(error instanceof StreamedRefusal) && { detail: UNAVAILABLE }) },
  );
}

async function refusal(access: ModelAccess, response: Response): Promise<EndpointFailure> {
  const { status } = response;
  // Some hold the answer open, and its status says enough.
  const said = Promise.race([response.text(), sleep(REFUSAL_MS, "", { ref: false })]);
  // If the body takes longer than REFUSAL_MS, the race yields an empty text. The cut keeps a long
  // page out of the message.
  const text = (await said).slice(0, 2000);
  // A proxy in front of the endpoint answers with a page, which says no more than its status.
  const words = Refusal.safeParse(parseJson(text)).data?.error ?? text.replace(/^\s*<[^]*/, "");
  const reason = withoutKey(words, access.apiKey);
  const [code, sentence, key] = describeStatus(status, access.model);
  // A missing header has to become NaN, since Number(null) would be 0. A date gives NaN too, and
  // then the doubling pauses apply. A value of 7 gives 7000 ms, and 120 is held to 60,000.
  const retryAfter = Number(response.headers.get("Retry-After") ?? NaN);
  return new EndpointFailure(code, `${sentence} ${reason}`.trim(), {
    transient: status === 408 || status === 429 || status >= 500,
    ...(!reason && key && { detail: key }),
    // With 0 some only say that they don't know, and all attempts would be over at once.
    ...(retryAfter > 0 && { retryAfterMs: Math.min(retryAfter, 60) * 1000 }),
  });
}

/** Some endpoints repeat the key that they refuse. */
function withoutKey(text: string, apiKey: string | null): string {
  return apiKey ? text.replaceAll(apiKey, "***") : text;
}

/**
 * Gives the code, the sentence for the user and, for some, the general text that refusal uses when
 * the endpoint gave no reason. What matches no case, such as 400 or 408, ends as a bad request.
 */
function describeStatus(
  status: number,
  model: string,
): [code: string, sentence: string, key?: string] {
  if (status === 401 || status === 403) {
    return [
      "LLMAuthenticationError",
      "The model's endpoint refuses the API key. Check it in the LLM profile.",
      KEY_REFUSED,
    ];
  }
  if (status === 404) {
    return [
      "LLMNotFoundError",
      `The endpoint does not know the model "${model}", or the base URL is wrong (most end in "/v1").`,
    ];
  }
  if (status === 429) {
    return [
      "LLMRateLimitError",
      "The model's endpoint takes no more requests for now. Try again later.",
      UNAVAILABLE,
    ];
  }
  if (status >= 500) {
    const sentence = `The model's endpoint has failed (${status}).`;
    return ["LLMServiceUnavailableError", sentence, UNAVAILABLE];
  }
  return ["LLMBadRequestError", `The model's endpoint refuses the request (${status}).`];
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    // With null, no error is found in refusal, which then falls back on the raw text.
    return null;
  }
}
