/*
 * Sends a prompt to a language model and gathers its answer, asking again while there is hope.
 * askModel holds the loop: requestAnswer makes one attempt, and explain turns whatever went wrong
 * into an EndpointFailure, whose prospect decides between giving up, a counted retry and waiting
 * for a busy endpoint. Before that, learnFrom may draw a lesson from the failure, which the next
 * attempt reads through lessonsOf. Streamed and whole answers both pass through the collector of
 * collectAnswer, which is made anew for each attempt.
 */
import { setImmediate as nextTurn, setTimeout as sleep } from "node:timers/promises";
import {
  APICallError,
  type LanguageModelV3CallOptions,
  type LanguageModelV3StreamPart,
  TypeValidationError,
} from "@ai-sdk/provider";
import { z } from "zod";
import { untilFileIsFree } from "../../../server-kit/src/files/patient-files.ts";
import {
  endlessAnswer,
  EndpointFailure,
  explainRefusal,
  lostConnection,
  noEndpoint,
  withoutKeys,
} from "./endpoint-failure.ts";
import { openFetch } from "./endpoint-fetch.ts";
import { learnFrom, lessonsOf } from "./endpoint-lessons.ts";
import { type Endpoint, locateEndpoint } from "./locate-endpoint.ts";
import type { ModelAccess } from "./model-access.ts";
import {
  type AnswerPart,
  MAX_ANSWER_LENGTH,
  type Metadata,
  type ModelAnswer,
  type ModelRequest,
} from "./model-answer.ts";
import { openModel } from "./open-model.ts";
import { readUsage } from "./read-usage.ts";
import { schemaForGoogle } from "./schema-for-google.ts";
import { picturesIn, withoutPictures } from "./without-pictures.ts";

/**
 * Holds where the access sets no number: one attempt and four more, so five requests at most for
 * an endpoint that keeps failing with a 503.
 */
const USUAL_RETRIES = 4;
/** How long a busy endpoint is waited for: many count by the minute. */
const BUSY_MS = 600_000;
const LONGEST_PAUSE_MS = 60_000;
/**
 * Stands between thoughts both in what onDelta gets and in the final reasoning, so that the two
 * read alike.
 */
const THOUGHT_END = "\n\n";
const PARTS_AT_ONCE = 100;

/** Asks a model, patiently as long as its endpoint may recover. */
export async function askModel(
  access: ModelAccess,
  request: ModelRequest,
  { firstPauseMs = 1000, busyMs = BUSY_MS } = {},
): Promise<ModelAnswer> {
  const endpoint = locateEndpoint(access);
  // Set once for all attempts, so a busy endpoint can't prolong the wait by failing anew.
  const givesUpAt = Date.now() + busyMs;
  let retries = access.retries ?? USUAL_RETRIES;
  // By default the pauses are 1, 2, 4, 8, 16 and 32 seconds, and 60 from then on.
  for (let pauseMs = firstPauseMs; ; pauseMs = Math.min(2 * pauseMs, LONGEST_PAUSE_MS)) {
    await untilFileIsFree(request.signal);
    try {
      return await requestAnswer(endpoint, access, request);
    } catch (error) {
      // Has to come before explain, which would take the abort for a lost connection, and that
      // would be tried again.
      request.signal.throwIfAborted();
      const failure = explain(endpoint, access, error);
      // After a lesson the changed question goes out at once, with no pause and no retry used up.
      // The loop relies on learnFrom to return something false when there is nothing new to learn.
      // A blind access sends no pictures anyway, so there are none to learn about.
      if (learnFrom(failure, endpoint, access.isBlind ? [] : picturesIn(request.prompt))) continue;
      const pause = failure.retryAfterMs ?? pauseMs;
      const isBusy = failure.prospect === "busy";
      // A busy endpoint is measured by time, other failures by the retries left. If 590 of 600
      // seconds are over and the pause is 60, it gives up now instead of waiting in vain.
      const isOver = isBusy ? Date.now() + pause > givesUpAt : retries === 0;
      if (failure.prospect === "none" || isOver) throw failure;
      if (!isBusy) retries -= 1;
      // Comes before the pause, so that the listener learns at once that the words seen so far are
      // void.
      request.onRetry?.();
      // An abort rejects the sleep, and since this is within the catch block, the rejection leaves
      // askModel directly.
      await sleep(pause, undefined, { signal: request.signal });
    }
  }
}

async function requestAnswer(
  endpoint: Endpoint,
  access: ModelAccess,
  request: ModelRequest,
): Promise<ModelAnswer> {
  // The fetch facility would refuse it too, and tell the key in doing so.
  if (access.apiKey && !/^[\x21-\x7e]+$/.test(access.apiKey)) {
    throw new EndpointFailure(
      "LLMAuthenticationError",
      "The API key has characters that no key has, such as a line break. Copy it anew into the LLM profile.",
    );
  }
  // Read for every attempt, because learnFrom may have added a lesson since the last one.
  const lessons = lessonsOf(endpoint);
  const { model, options, prepare } = openModel(
    lessons.has("short name") ? { ...endpoint, model: endpoint.fullModel } : endpoint,
    access,
    openFetch(access),
    { hidesThoughts: lessons.has("summaries") },
  );
  // Settings that are null are left out. A temperature or topP of 0 is sent, but a maxOutputTokens
  // of 0 is left out like null, and so is an empty list of tools.
  const call: LanguageModelV3CallOptions = {
    prompt: prepare(withoutPictures(request.prompt, (name) => access.isBlind || lessons.has(name))),
    abortSignal: request.signal,
    providerOptions: options,
    ...(access.maxOutputTokens && { maxOutputTokens: access.maxOutputTokens }),
    ...(access.temperature !== null && { temperature: access.temperature }),
    ...(access.topP !== null && { topP: access.topP }),
    ...(request.tools?.length && {
      tools: request.tools.map(({ function: { name, description, parameters } }) => ({
        type: "function",
        name,
        description,
        inputSchema: endpoint.form === "google" ? schemaForGoogle(parameters) : parameters,
        // Else every argument that may be left out would have to be given.
        ...(endpoint.form === "responses" && { strict: false }),
      })),
    }),
  };
  const answer = collectAnswer(access, request);
  if (access.stream) {
    const { stream } = await model.doStream(call);
    let count = 0;
    for await (const part of stream) {
      answer.add(part);
      count += 1;
      // One piece of an answer may have thousands of parts, which come without a pause.
      if (count % PARTS_AT_ONCE === 0) await nextTurn();
    }
  } else {
    // A whole answer is replayed as the parts that a stream would have, so that one collector
    // serves both ways.
    const { content, finishReason, usage, providerMetadata } = await model.doGenerate(call);
    for (const part of content) {
      if (part.type === "tool-call") answer.add(part);
      if (part.type !== "text" && part.type !== "reasoning") continue;
      const { type, text, providerMetadata: metadata } = part;
      // All parts share one id here. That works because each start puts a new entry in the place
      // of the former before its delta comes.
      answer.add({
        type: `${type}-start`,
        id: "",
        ...(metadata && { providerMetadata: metadata }),
      });
      answer.add({ type: `${type}-delta`, id: "", delta: text });
    }
    // Without this part finish() would take the answer for one that broke off.
    answer.add({
      type: "finish",
      finishReason,
      usage,
      ...(providerMetadata && { providerMetadata }),
    });
  }
  return answer.finish();
}

function collectAnswer(access: ModelAccess, request: ModelRequest) {
  type Words = Extract<AnswerPart, { text: string }>;
  const parts: AnswerPart[] = [];
  // Keyed by type and id together, since a text and a thought may have the same id. The values are
  // the very objects in `parts`, so words added through this map appear there in their place.
  const open = new Map<string, Words>();
  let end: Extract<LanguageModelV3StreamPart, { type: "finish" }> | null = null;
  let length = 0;

  function count(piece: string): void {
    // Thoughts, text and pieces of a call's arguments add up to one length. The throw leaves the
    // loop over the stream, which ends the reading, and isn't followed by a retry.
    length += piece.length;
    if (length > MAX_ANSWER_LENGTH) throw endlessAnswer();
  }
  const join = (type: Words["type"], between: string) =>
    parts.flatMap((part) => (part.type === type && part.text ? [part.text] : [])).join(between);

  return {
    add(part: LanguageModelV3StreamPart): void {
      switch (part.type) {
        case "text-start":
        case "reasoning-start": {
          const type = part.type === "text-start" ? "text" : "reasoning";
          const isThought = (it: AnswerPart) => it.type === "reasoning" && it.text;
          // The separator is sent only if an earlier thought has words, so the reasoning shown
          // doesn't begin with an empty paragraph.
          if (type === "reasoning" && parts.some(isThought)) request.onDelta?.(type, THOUGHT_END);
          const words: Words = { type, text: "", metadata: part.providerMetadata };
          open.set(type + part.id, words);
          parts.push(words);
          break;
        }
        case "text-delta":
        case "reasoning-delta":
        case "text-end":
        case "reasoning-end": {
          const type = part.type.startsWith("text") ? "text" : "reasoning";
          const words = open.get(type + part.id);
          if (!words) break;
          // Stands before the check for a delta because an end has none but may bring metadata,
          // which would be lost otherwise.
          if (part.providerMetadata) words.metadata = merge(words.metadata, part.providerMetadata);
          if (!("delta" in part) || !part.delta) break;
          count(part.delta);
          words.text += part.delta;
          request.onDelta?.(type, part.delta);
          break;
        }
        case "tool-input-delta":
          // The pieces are only counted, so that endless arguments are noticed early; the
          // "tool-call" part brings them whole.
          count(part.delta);
          break;
        case "tool-call":
          parts.push({
            type: "call",
            name: part.toolName,
            arguments: part.input,
            metadata: part.providerMetadata,
          });
          break;
        case "finish":
          end = part;
          break;
        case "error":
          // What is thrown here may be a plain object or a string rather than an Error, and
          // explain has a branch for that.
          throw part.error;
      }
    },
    finish(): ModelAnswer {
      // A stream can stop without an error. This one ends up as a lost connection in explain,
      // whose prospect is "again", so the question is repeated.
      if (!end) throw new Error("The answer broke off.");
      const { usage, finishReason, providerMetadata } = end;
      const thoughts = providerMetadata?.openaiCompatible;
      const hasThoughts = thoughts && Object.keys(thoughts).length > 0;
      // These fields come with the end but belong to the thoughts, so they go to the first one.
      // Where there is none, an empty thought in front carries them, and passes the filter below
      // because of its metadata.
      if (hasThoughts) {
        const first = parts.find((part) => part.type === "reasoning");
        if (first) first.metadata = { openaiCompatible: thoughts };
        else
          parts.unshift({ type: "reasoning", text: "", metadata: { openaiCompatible: thoughts } });
      }
      // Words without text or metadata are dropped. Calls stay even with empty arguments, since a
      // tool may take none.
      return {
        parts: parts.filter((part) => part.type === "call" || part.text || part.metadata),
        text: join("text", ""),
        reasoning: join("reasoning", THOUGHT_END),
        isCutOff: finishReason.unified === "length",
        usage: readUsage(access, usage),
      };
    },
  };
}

/** What a provider gives at the end of a part belongs to what it gave before. */
function merge(known: Metadata | undefined, more: Metadata): Metadata {
  const merged = { ...known };
  for (const [provider, fields] of Object.entries(more)) {
    // Merges within each provider: {a: {x: 1}} and {a: {y: 2}} give {a: {x: 1, y: 2}}. For the
    // same field the later value wins.
    merged[provider] = { ...merged[provider], ...fields };
  }
  return merged;
}

/** Failures in the middle of an answer come in the form of the endpoint's events. */
const StreamedRefusal = z
  .union([
    z.object({ response: z.object({ error: z.looseObject({ message: z.string() }) }) }),
    z.object({ error: z.looseObject({ message: z.string() }) }),
    z.looseObject({ message: z.string() }).transform((error) => ({ error })),
    z.string().transform((error) => ({ error })),
  ])
  .transform((event) => ("response" in event ? event.response : event));

function explain({ baseUrl }: Endpoint, access: ModelAccess, error: unknown): EndpointFailure {
  // The packages and the fetch facility hide the reason, such as a refused connection, in the cause.
  const causes: unknown[] = [error];
  // The limit of nine ends the walk even if causes form a circle. Of an AggregateError, as from
  // several addresses tried in vain, only the first error is followed.
  for (let cause = error; cause instanceof Error && causes.length < 9; causes.push(cause)) {
    cause = cause instanceof AggregateError ? cause.errors[0] : cause.cause;
  }
  // A failure that already has its code and prospect, such as that of an endless answer, is passed
  // on unchanged, however deep a package has wrapped it.
  const told = causes.find((cause) => cause instanceof EndpointFailure);
  if (told) return told;
  if (!(error instanceof Error)) {
    const refusal = StreamedRefusal.safeParse(error).data;
    // An event has no status, so 500 is assumed, which allows a retry. Telling words go first in
    // describe: "Overloaded" still means busy, and "prompt is too long" still ends it.
    return explainRefusal(access, { status: 500, text: JSON.stringify(refusal ?? {}) });
  }
  if (APICallError.isInstance(error) && error.statusCode && !error.cause) {
    // Some begin to answer before they refuse.
    const { statusCode: status, message, responseBody } = error;
    // The message is put where readWords looks for it. The body goes along unread by it, but the
    // patterns of describe search the whole text.
    return explainRefusal(access, {
      status,
      text: JSON.stringify({ error: { message }, responseBody }),
    });
  }
  if (
    causes.some((cause) => cause instanceof SyntaxError || TypeValidationError.isInstance(cause))
  ) {
    // The answer wasn't JSON, or not of the expected shape, so asking the same address again would
    // be pointless.
    return noEndpoint(baseUrl);
  }
  // The innermost error says the most, for example "connect ECONNREFUSED" beneath a mere "fetch
  // failed". Keys are masked because the words are shown to the user.
  const words = causes.findLast((cause) => cause instanceof Error)?.message ?? "";
  return lostConnection(baseUrl, withoutKeys(access, words));
}
