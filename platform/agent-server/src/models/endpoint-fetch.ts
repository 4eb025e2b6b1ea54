import { Agent, fetch } from "undici";
import { z } from "zod";
import {
  endlessAnswer,
  explainRefusal,
  movedEndpoint,
  noEndpoint,
  silentEndpoint,
} from "./endpoint-failure.ts";
import type { ModelAccess } from "./model-access.ts";
import { readBeginning } from "./read-beginning.ts";

/** A model on the user's own machine may read for long before its first word. */
const USUAL_TIMEOUT_S = 3600;
const REFUSAL = { maxLength: 2000, withinMs: 5000 };
/** More than any answer takes, also one that comes letter by letter. */
const MAX_ANSWER_BYTES = 100_000_000;
/** Of what is parsed at once: a whole answer, or one event of a stream. Everybody waits for it. */
const MAX_PARSED_BYTES = 10_000_000;
const EVENT_ENDS = ["\n\n", "\n\r\n"];

/** Many an address answers with JSON, but only an endpoint of this form with a choice. */
const WholeAnswer = z.looseObject({
  choices: z.array(z.looseObject({ message: z.looseObject({}) })).min(1),
});

const connections = new Map<number, Agent>();

/** Connections with the user's patience, not with that of the fetch facility. */
function connectionsFor(timeoutMs: number): Agent {
  let agent = connections.get(timeoutMs);
  if (!agent) {
    agent = new Agent({ headersTimeout: timeoutMs, bodyTimeout: timeoutMs });
    connections.set(timeoutMs, agent);
  }
  return agent;
}

/** What the packages of the providers send their requests with. */
export function openFetch(access: ModelAccess): typeof globalThis.fetch {
  const seconds = access.timeout || USUAL_TIMEOUT_S;
  return async (input, init) => {
    const address = input instanceof Request ? input.url : String(input);
    const answered = await fetch(address, {
      method: "POST",
      headers: Object.fromEntries(new Headers(init?.headers)),
      body: init?.body as string,
      signal: init?.signal ?? null,
      dispatcher: connectionsFor(seconds * 1000),
      // Another host must get neither the key nor the conversation.
      redirect: "manual",
    }).catch((error: unknown) => {
      throw isTimeout(error) ? silentEndpoint(seconds) : error;
    });
    const { status, headers } = answered;
    const received = answered.body as ReadableStream<Uint8Array> | null;
    if (!answered.ok) {
      // Some hold a refusal open, or never end it, and its status says enough.
      const text = await readBeginning(received, REFUSAL);
      const target = status < 400 && headers.get("Location");
      if (target && URL.canParse(target, address)) {
        throw movedEndpoint(address, new URL(target, address).origin);
      }
      throw explainRefusal(access, { status, text, retryAfter: headers.get("Retry-After") });
    }
    const isStream = headers.get("Content-Type")?.includes("event-stream") ?? false;
    const body = received && limit(received, { seconds, isStream });
    const response = new Response(body, { status, headers: [...headers] });
    return isStream || !access.stream ? response : asStream(response, address);
  };
}

const causeOf = (error: unknown) => (error instanceof Error ? error.cause : undefined);
const isTimeout = (error: unknown) =>
  [error, causeOf(error)].some((it) => /^(Headers|Body)TimeoutError$/.test((it as Error)?.name));

/** An endpoint that never stops would fill the memory that all conversations share. */
function limit(
  body: ReadableStream<Uint8Array>,
  { seconds, isStream }: { seconds: number; isStream: boolean },
): ReadableStream<Uint8Array> {
  const reader = body.getReader();
  let size = 0;
  let parsedAt = 0;
  let lastBytes = "";
  return new ReadableStream({
    async pull(controller) {
      const { done, value } = await reader.read().catch((error: unknown) => {
        throw isTimeout(error) ? silentEndpoint(seconds) : error;
      });
      if (done) return controller.close();
      size += value.length;
      if (isStream) {
        // An event may end between two pieces.
        const piece = lastBytes + Buffer.from(value).toString("latin1");
        const eventEnd = Math.max(...EVENT_ENDS.map((end) => piece.lastIndexOf(end)));
        if (eventEnd !== -1) parsedAt = size - (piece.length - eventEnd);
        lastBytes = piece.slice(-2);
      }
      if (size > MAX_ANSWER_BYTES || size - parsedAt > MAX_PARSED_BYTES) {
        void reader.cancel().catch(() => {});
        throw endlessAnswer();
      }
      controller.enqueue(value);
    },
    cancel: (reason) => reader.cancel(reason),
  });
}

/** Some endpoints answer at once although a stream was asked for. */
async function asStream(response: Response, address: string): Promise<Response> {
  const whole = WholeAnswer.safeParse(await response.json().catch(rethrowOwn));
  if (!whole.success) throw noEndpoint(address);
  const choices = whole.data.choices.map(({ message, ...choice }) => ({
    ...choice,
    delta: message,
  }));
  return new Response(`data: ${JSON.stringify({ ...whole.data, choices })}\n\n`);
}

function rethrowOwn(error: unknown): null {
  if (error instanceof SyntaxError) return null;
  throw error;
}
