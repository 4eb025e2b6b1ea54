import { z } from "zod";
import { AgentFailure } from "../agent-failure.ts";
import type { ModelAccess } from "./model-access.ts";

/** Texts that the page has in every language, for when the endpoint has no words of its own. */
const KEY_REFUSED = "STATUS$ERROR_LLM_AUTHENTICATION";
const UNAVAILABLE = "STATUS$ERROR_LLM_SERVICE_UNAVAILABLE";

/** What comes of asking the same once more: nothing, perhaps an answer, or one when it is less busy. */
type Prospect = "none" | "again" | "busy";

export class EndpointFailure extends AgentFailure {
  readonly prospect: Prospect;
  readonly retryAfterMs: number | undefined;
  /** Null when there was no answer. */
  readonly status: number | null;

  constructor(
    code: string,
    message: string,
    more: { detail?: string; prospect?: Prospect; retryAfterMs?: number; status?: number } = {},
  ) {
    super(code, message, more.detail);
    this.prospect = more.prospect ?? "none";
    this.retryAfterMs = more.retryAfterMs;
    this.status = more.status ?? null;
  }
}

/** The prompt has more tokens than the model takes. */
export const TOO_LONG = "LLMContextWindowError";

const TOO_LONG_WORDS =
  /context.{0,20}(length|window|size)|prompt is too long|too many (input )?tokens|token count.*exceeds/i;
const OVERLOADED_WORDS = /overloaded/i;
/** An account without money isn't refilled by waiting. */
const EMPTY_ACCOUNT_WORDS =
  /insufficient_quota|insufficient (balance|credit)|exceeded your current quota|credit balance/i;

/** In the words of the endpoint, which stand in one of several places. */
const Refusal = z
  .object({ error: z.union([z.string(), z.object({ message: z.string() })]) })
  .transform(({ error }) => (typeof error === "string" ? error : error.message));

/** Explains a refusal by its status and by what the endpoint says. */
export function explainRefusal(
  access: ModelAccess,
  { status, text, retryAfter }: { status: number; text: string; retryAfter?: string | null },
): EndpointFailure {
  const seconds = Number(retryAfter ?? NaN);
  const words = withoutKeys(access, readWords(text));
  const [code, sentence, { detail, prospect = "none" } = {}] = describe(access.model, status, text);
  return new EndpointFailure(code, `${sentence} ${words}`.trim(), {
    status,
    prospect,
    ...(!words && detail && { detail }),
    // With 0 some only say that they don't know, and all attempts would be over at once.
    ...(seconds > 0 && { retryAfterMs: seconds * 1000 }),
  });
}

/** Some endpoints repeat the key that they refuse. Headers may carry one, too, among shorter words. */
export function withoutKeys({ apiKey, headers = {} }: ModelAccess, text: string): string {
  const inHeaders = Object.values(headers).flatMap((value) => value.split(" "));
  const keys = [apiKey ?? "", ...inHeaders.filter(({ length }) => length >= 10)].filter(Boolean);
  return keys.reduce((shown, key) => shown.replaceAll(key, "***"), text);
}

function readWords(text: string): string {
  try {
    const answer: unknown = JSON.parse(text);
    // Google's comes in a list.
    return Refusal.parse(Array.isArray(answer) ? answer[0] : answer);
  } catch {
    // A proxy in front of the endpoint answers with a page, which says no more than its status.
    return text.replace(/^\s*<[^]*/, "");
  }
}

function describe(
  model: string,
  status: number,
  text: string,
): [code: string, sentence: string, more?: { detail?: string; prospect?: Prospect }] {
  if (status === 402 || (status === 429 && EMPTY_ACCOUNT_WORDS.test(text))) {
    return [
      "LLMOutOfCreditsError",
      "The account behind the API key has nothing left to spend. Top it up at the model's provider, or choose another LLM profile.",
    ];
  }
  if (status === 429 || status === 529 || OVERLOADED_WORDS.test(text)) {
    return [
      "LLMRateLimitError",
      "The model's endpoint takes no more requests for now. Try again later.",
      { detail: UNAVAILABLE, prospect: "busy" },
    ];
  }
  if (TOO_LONG_WORDS.test(text)) {
    return [TOO_LONG, `The conversation is too long for the model "${model}".`];
  }
  if (status === 401 || status === 403) {
    return [
      "LLMAuthenticationError",
      "The model's endpoint refuses the API key. Check it in the LLM profile.",
      { detail: KEY_REFUSED },
    ];
  }
  if (status === 404) {
    return [
      "LLMNotFoundError",
      `The endpoint does not know the model "${model}", or the base URL is wrong (most end in "/v1").`,
    ];
  }
  if (status === 408 || status >= 500) {
    const sentence = `The model's endpoint has failed (${status}).`;
    return ["LLMServiceUnavailableError", sentence, { detail: UNAVAILABLE, prospect: "again" }];
  }
  return ["LLMBadRequestError", `The model's endpoint refuses the request (${status}).`];
}

export const noEndpoint = (address: string) =>
  new EndpointFailure(
    "LLMBadAnswerError",
    `What answers at ${address} is no endpoint of a language model. Check the base URL (most end in "/v1").`,
  );

export const movedEndpoint = (address: string, target: string) =>
  new EndpointFailure(
    "LLMBadAnswerError",
    `What answers at ${address} sends on to ${target}. Enter the address there as the base URL, if you trust it.`,
  );

export const endlessAnswer = () =>
  new EndpointFailure(
    "LLMBadAnswerError",
    "The model's endpoint has sent far more than an answer, and was cut off. Try another model, or check the base URL.",
  );

export const silentEndpoint = (seconds: number) =>
  new EndpointFailure(
    "LLMTimeoutError",
    `The model's endpoint has sent nothing for ${seconds} s. Set a longer timeout in the LLM profile, or look after the endpoint.`,
  );

/** For whatever the connection came to, or an answer that broke off. */
export const lostConnection = (address: string, words: string) =>
  new EndpointFailure(
    "LLMConnectionError",
    `The model's endpoint at ${address} can't be reached, or broke off. Check the base URL in the LLM profile. ${words}`.trim(),
    { prospect: "again", detail: UNAVAILABLE },
  );
