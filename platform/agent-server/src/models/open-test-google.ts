/*
 * Runs a local HTTP server that plays Google's Gemini endpoint for tests, with strict checks and
 * scripted answers. A request passes the checks of its key, shape, turns, signatures and length in
 * that order, and only then does `play` write the answer from the conversation's own text. Two
 * maps last as long as the server: the signatures handed out, and the lengths of accepted prompts,
 * from which cached tokens are worked out. Whatever fails a check becomes an error response and is
 * counted by its message in `totals`, which tests can read at any time.
 */
import { createHash } from "node:crypto";
import { once } from "node:events";
import { createServer, type IncomingHttpHeaders } from "node:http";
import type { AddressInfo } from "node:net";
import { json } from "node:stream/consumers";
import { z } from "zod";

/** What is accepted in place of the signature of a call that another model has made. */
const NO_SIGNATURE = "skip_thought_signature_validator";

/**
 * Arguments and responses must be objects: a bare list or string is refused.
 */
const Struct = z.record(z.string(), z.unknown());

/**
 * Strict at each level that is spelled out, so one unknown key refuses the whole request. An empty
 * text is refused as well.
 */
const Part = z.strictObject({
  text: z.string().min(1).optional(),
  thought: z.boolean().optional(),
  thoughtSignature: z.string().optional(),
  inlineData: z.strictObject({ mimeType: z.string(), data: z.string() }).optional(),
  functionCall: z
    .strictObject({ id: z.string().optional(), name: z.string(), args: Struct })
    .optional(),
  functionResponse: z
    .strictObject({
      id: z.string().optional(),
      name: z.string(),
      response: Struct,
      parts: z.array(z.unknown()).optional(),
    })
    .optional(),
});
type Part = z.infer<typeof Part>;

/**
 * The part of JSON Schema that tools may use here. A list of types, a choice that isn't a string,
 * and keys such as `oneOf` or `$ref` all fail. An array needs `items`, and a string may have no
 * format but the two named; one without a format passes because the default stands in for it.
 */
const Schema: z.ZodType = z
  .strictObject({
    type: z.string().optional(),
    description: z.string().optional(),
    format: z.string().optional(),
    nullable: z.boolean().optional(),
    enum: z.array(z.string()).optional(),
    required: z.array(z.string()).optional(),
    minLength: z.number().optional(),
    // Getters put off reading Schema until it has been assigned, which lets it contain itself.
    get properties() {
      return z.record(z.string(), Schema).optional();
    },
    get items() {
      return Schema.optional();
    },
    get anyOf() {
      return z.array(Schema).optional();
    },
  })
  .refine(({ type, items }) => type !== "array" || items, "items: missing field")
  .refine(
    ({ type, format = "enum" }) => type !== "string" || /^(enum|date-time)$/.test(format),
    "format: only 'enum' and 'date-time' are supported for STRING type",
  );

/**
 * A tool's name starts with a letter or an underscore and has at most 64 characters.
 */
const Request = z.strictObject({
  systemInstruction: z.strictObject({ parts: z.array(Part).min(1) }).optional(),
  contents: z
    .array(z.strictObject({ role: z.enum(["user", "model"]), parts: z.array(Part).min(1) }))
    .min(1),
  tools: z
    .array(
      z.strictObject({
        functionDeclarations: z.array(
          z.strictObject({
            name: z.string().regex(/^[a-z_][\w.:-]{0,63}$/i),
            description: z.string(),
            parameters: Schema.optional(),
          }),
        ),
      }),
    )
    .optional(),
  toolConfig: z.unknown().optional(),
  generationConfig: z.unknown().optional(),
});
type Request = z.infer<typeof Request>;

/**
 * Marks an answer that the endpoint gives on purpose. The server turns only this kind of error
 * into a response and throws others on.
 */
class Refusal extends Error {
  readonly code: number;
  readonly status: string;

  constructor(message: string, code = 400, status = "INVALID_ARGUMENT") {
    super(message);
    this.code = code;
    this.status = status;
  }
}

/**
 * A template: it is copied for each model, because the sums are added up in place.
 */
const NOTHING_USED = {
  prompt_tokens: 0,
  cached_tokens: 0,
  cache_written_tokens: 0,
  output_tokens: 0,
};

/** What an endpoint was asked, and what it has refused. */
export type Totals = {
  /**
   * Counts refused requests too.
   */
  requests: number;
  /** Requests that don't continue an earlier one. */
  beginnings: number;
  /**
   * How often each message was given, so a test can expect this to be empty.
   */
  refusals: Record<string, number>;
  models: Record<string, typeof NOTHING_USED>;
};

/**
 * Speaks the form of Google's endpoint and refuses what that one refuses. It is stricter in one thing:
 * a call that a model has made must come back to it with the signature of its thought.
 *
 * To "loop-200" its models answer with 200 steps of two calls. They go on after a summary, and where
 * another model has stopped that names its steps in the same way.
 */
export async function openTestGoogle({ maxPromptTokens = 1_048_576 } = {}) {
  const totals: Totals = { requests: 0, beginnings: 0, refusals: {}, models: {} };
  /** Of each call that a model has made. */
  const signatures = new Map<string, string | undefined>();
  /** How long each prompt was, by its digest. */
  const prompts = new Map<string, number>();

  // Estimates a prompt's tokens, and how many of them an earlier prompt of the same model has
  // already covered.
  function measure(model: string, { systemInstruction, tools, contents }: Request) {
    let digest = model;
    let length = 0;
    let cached = 0;
    for (const piece of [{ systemInstruction, tools }, ...contents]) {
      const text = JSON.stringify(piece);
      length += text.length;
      // Each digest includes the one before, so it stands for the model and all pieces up to here.
      // If turns A and B were sent before and now A, B and C come, the digest after B is found,
      // and the length of that earlier prompt counts as cached. A change in the system instruction
      // or the tools alters every digest after it.
      digest = createHash("sha256").update(digest).update(text).digest("hex");
      // A later match covers more of the prompt, so it replaces an earlier one.
      cached = prompts.get(digest) ?? cached;
    }
    // Four characters count as one token, rounded up: 10 characters make 3.
    const tokens = Math.ceil(length / 4);
    if (tokens > maxPromptTokens) {
      throw new Refusal(
        `The input token count (${tokens}) exceeds the maximum number of tokens allowed (${maxPromptTokens}).`,
      );
    }
    // Stored only after the limit check, so a refused prompt never counts as cached.
    prompts.set(digest, tokens);
    return { tokens, cached };
  }

  function answer(model: string, headers: IncomingHttpHeaders, body: unknown) {
    if (!headers["x-goog-api-key"]) {
      throw new Refusal(
        "Method doesn't allow unregistered callers (callers without established identity). Please use API Key or other form of API consumer identity to call this API.",
        403,
        "PERMISSION_DENIED",
      );
    }
    const request = Request.safeParse(body);
    if (!request.success) {
      throw new Refusal(`Invalid JSON payload received. ${z.prettifyError(request.error)}`);
    }
    const { contents } = request.data;
    checkTurns(contents);
    // Earlier turns are checked again with each request, since the client sends the whole
    // conversation every time.
    for (const { parts } of contents) checkSignatures(model, parts, signatures);
    const { tokens, cached } = measure(model, request.data);
    // Nothing cached means that no accepted prompt was the start of this one. A conversation that
    // was summarized therefore counts as a new beginning.
    if (cached === 0) totals.beginnings += 1;

    // The number of requests has already gone up for this one, so the id, and the signature made
    // from it, is new each time.
    const parts = play(contents, `${model}-${totals.requests}`);
    // The second call is stored with undefined, which means that it must come back without a
    // signature.
    for (const part of parts) signatures.set(keyOf(model, part), part.thoughtSignature);
    const output = Math.ceil(JSON.stringify(parts).length / 4);
    const used = (totals.models[model] ??= { ...NOTHING_USED });
    used.prompt_tokens += tokens;
    used.cached_tokens += cached;
    used.output_tokens += output;
    // One token of the output is reported as thought and the rest as the answer, so an output of
    // 40 is told as 39 and 1, and the total still adds up.
    return {
      candidates: [{ content: { role: "model", parts }, finishReason: "STOP", index: 0 }],
      usageMetadata: {
        promptTokenCount: tokens,
        ...(cached > 0 && { cachedContentTokenCount: cached }),
        candidatesTokenCount: output - 1,
        thoughtsTokenCount: 1,
        totalTokenCount: tokens + output,
      },
      modelVersion: model,
    };
  }

  const server = createServer((request, response) => {
    void json(request).then((body) => {
      // A path that doesn't match leaves `method` undefined, which leads to the 404 below.
      const [, model = "", method] =
        /^\/v1beta\/models\/([^/:]+):(streamGenerateContent\?alt=sse|generateContent)$/.exec(
          request.url ?? "",
        ) ?? [];
      totals.requests += 1;
      try {
        if (!method) throw new Refusal(`${request.url} is not found.`, 404, "NOT_FOUND");
        // The answer is complete before any header is written, so a refusal can still set its own
        // status.
        const text = JSON.stringify(answer(model, request.headers, body));
        const isStream = method.startsWith("stream");
        const type = isStream ? "text/event-stream" : "application/json";
        response.writeHead(200, { "Content-Type": type });
        // A stream carries the whole answer in a single event.
        response.end(isStream ? `data: ${text}\r\n\r\n` : text);
      } catch (error) {
        if (!(error instanceof Refusal)) throw error;
        const { code, message, status } = error;
        totals.refusals[message] = (totals.refusals[message] ?? 0) + 1;
        response.writeHead(code, { "Content-Type": "application/json" });
        response.end(JSON.stringify({ error: { code, message, status } }));
      }
    });
  });
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    totals,
    close: async () => {
      server.closeAllConnections();
      server.close();
      await once(server, "close");
    },
  };
}

/**
 * Checks the order of calls and their responses. A turn outside the list counts as having none, so
 * calls in the first or the last turn are refused, and so are two calls followed by one response.
 */
function checkTurns(contents: Request["contents"]): void {
  const count = (index: number, kind: "functionCall" | "functionResponse") =>
    contents[index]?.parts.filter((part) => part[kind]).length ?? 0;
  for (const index of contents.keys()) {
    const calls = count(index, "functionCall");
    if (calls > 0 && contents[index - 1]?.role !== "user") {
      throw new Refusal(
        "Please ensure that function call turn comes immediately after a user turn or after a function response turn.",
      );
    }
    if (calls > 0 && calls !== count(index + 1, "functionResponse")) {
      throw new Refusal(
        "Please ensure that the number of function response parts is equal to the number of function call parts of the function call turn.",
      );
    }
    if (count(index, "functionResponse") > 0 && count(index - 1, "functionCall") === 0) {
      throw new Refusal(
        "Please ensure that function response turn comes immediately after a function call turn.",
      );
    }
  }
}

/**
 * Leaves out the call's id, so a call is known by its model, name and arguments alone. The same
 * call made again replaces the signature stored before.
 */
const keyOf = (model: string, { functionCall }: Part) =>
  JSON.stringify([model, functionCall?.name, functionCall?.args]);

/** Only the first of the calls that were made at once has one. */
function checkSignatures(
  model: string,
  parts: Part[],
  signatures: Map<string, string | undefined>,
): void {
  const calls = parts.filter(({ functionCall }) => functionCall);
  for (const [index, call] of calls.entries()) {
    const { functionCall, thoughtSignature } = call;
    if (index === 0 && !thoughtSignature) {
      throw new Refusal(
        `Function call is missing a thought_signature in functionCall parts. This is required for tools to work correctly, and missing thought_signature may lead to degraded model performance. Additional data, function call \`default_api:${functionCall?.name}\`.`,
      );
    }
    // A call that this model made must bring back exactly what was stored for it. One that it
    // didn't make may have the placeholder or, unless it comes first in its turn, nothing.
    const key = keyOf(model, call);
    const isRight = signatures.has(key)
      ? thoughtSignature === signatures.get(key)
      : !thoughtSignature || thoughtSignature === NO_SIGNATURE;
    if (!isRight) throw new Refusal("Corrupted thought signature.");
  }
}

/**
 * Keeps no state: how far the work has come is read from the conversation, so any model can take
 * over from another.
 */
function play(contents: Request["contents"], id: string): Part[] {
  const asked =
    contents
      .at(-1)
      ?.parts.map(({ text }) => text)
      .join("\n") ?? "";
  if (asked.includes("Write a title")) return [{ text: "Many steps" }];
  const told = JSON.stringify(contents);
  // Without a "loop-" number there are 0 steps, and the answer is at once that all are done.
  const all = Number(/loop-(\d+)/.exec(told)?.[1] ?? 0);
  // Takes the highest step named anywhere, also in calls and summaries. After "step 3 of 200" the
  // next is step 4, and after a summary that names step 3 it is the same.
  const last = Math.max(
    0,
    ...Array.from(told.matchAll(/step (\d+) of \d/gi), ([, it]) => Number(it)),
  );
  if (/summari[sz]e this conversation/i.test(asked)) {
    return [{ text: `The user asked for "loop-${all}", and step ${last} of ${all} is done.` }];
  }
  if (last >= all) return [{ text: `All ${all} steps are done.` }];
  const step = `step ${last + 1} of ${all}`;
  const call = (name: string, command: string) => ({
    functionCall: {
      id: `${id}-${name}`,
      name: "terminal",
      args: { command, summary: `${name} ${step}` },
    },
  });
  // Only the first call is signed, as `checkSignatures` expects, and the next request has to bring
  // two responses.
  return [
    { text: `I take ${step}.` },
    { ...call("Take", `echo "${step}"; seq -s " " 1 250`), thoughtSignature: `thought of ${id}` },
    call("Check", `echo "${step} is checked"; seq -s " " 1 250`),
  ];
}
