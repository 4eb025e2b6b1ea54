/*
 * Puts askModel before a local endpoint with scripted replies and checks what comes back and how
 * many requests it took. Tests hand open() the replies in the order in which requests use them up;
 * endpoint.requests then shows whether askModel asked again, gave up or changed its question.
 * Replies are ready-made refusals and streams, or functions that write the raw response
 * themselves. Since closeEndpoint is shared, a test that closes its endpoint early has to reset
 * it.
 */
import { afterEach, expect, test, vi } from "vitest";
import { askModel } from "./ask-model.ts";
import { asPrompt } from "./model-answer.ts";
import { openTestEndpoint, refused, streamed, type TestReply } from "./open-test-endpoint.ts";

const question = { prompt: asPrompt("Hi") };
/**
 * Pauses begin at 1 ms instead of a second, and a busy endpoint is given up after 20 ms instead of
 * ten minutes.
 */
const quickly = { firstPauseMs: 1, busyMs: 20 };
/**
 * Holds the endpoint opened last, for afterEach to close; open() replaces it.
 */
let closeEndpoint = () => Promise.resolve();
afterEach(() => {
  vi.unstubAllEnvs();
  return closeEndpoint();
});

async function open(...replies: TestReply[]) {
  const endpoint = await openTestEndpoint(...replies);
  closeEndpoint = endpoint.close;
  return endpoint;
}

test("begins anew when the endpoint is busy and when an answer breaks off", async () => {
  // Each attempt takes the next reply: a refusal, a stream that stops without its end, and a whole
  // answer. The arguments of the first call come in two pieces, matched by index 0, and must be
  // joined to {"at":1}.
  const endpoint = await open(
    refused(503, "Busy"),
    streamed([{ content: "Hal" }], false),
    streamed([
      { reasoning_content: "Greet." },
      { content: "Hel" },
      { content: "lo" },
      { tool_calls: [{ index: 0, id: "a", function: { name: "look", arguments: '{"at"' } }] },
      { tool_calls: [{ index: 0, function: { arguments: ":1}" } }] },
      { tool_calls: [{ index: 1, id: "b", function: { name: "wait", arguments: "" } }] },
    ]),
  );
  const seen: string[] = [];
  const answer = await askModel(
    endpoint.access,
    {
      ...question,
      signal: new AbortController().signal,
      onDelta: (kind, content) => seen.push(`${kind}: ${content}`),
      onRetry: () => seen.push("again"),
    },
    quickly,
  );
  // "Hal" has been shown already when its stream breaks off, so the second "again" stands after
  // it. The answer below has no trace of it, because a new attempt collects from nothing.
  expect(seen).toEqual([
    "again",
    "text: Hal",
    "again",
    "reasoning: Greet.",
    "text: Hel",
    "text: lo",
  ]);
  expect(answer).toMatchObject({
    text: "Hello",
    reasoning: "Greet.",
    parts: [
      { type: "reasoning" },
      { type: "text" },
      { type: "call", name: "look", arguments: '{"at":1}' },
      { type: "call", name: "wait", arguments: "" },
    ],
    usage: { promptTokens: 100, completionTokens: 10, cost: 0.01 },
  });
  expect(endpoint.requests.map((request) => request.model)).toEqual(Array(3).fill("test-model"));
});

// The last column counts requests: a 401 or 400 ends it at once, a 404 is followed by one request
// with another model name, and a 503 is tried once and then four more times.
test.each([
  [401, "LLMAuthenticationError", 1],
  // Once more by the whole name.
  [404, "LLMNotFoundError", 2],
  [400, "LLMBadRequestError", 1],
  [503, "LLMServiceUnavailableError", 5],
])("tells what a %i means, without the key", async (status, code, attempts) => {
  const endpoint = await open(
    ...Array(5).fill(refused(status, "Not with sk-secret or pass-123456")),
  );
  const request = { ...question, signal: new AbortController().signal };
  // "pass-123456" has 11 characters and is masked as a possible key. "Bearer" has 6, below the
  // limit of 10, and would be left as it is.
  const access = { ...endpoint.access, headers: { "X-Gate": "Bearer pass-123456" } };
  const failure = askModel(access, request, quickly);
  await expect(failure).rejects.toMatchObject({
    code,
    message: expect.stringMatching(/Not with \*\*\* or \*\*\*$/),
  });
  expect(endpoint.requests).toHaveLength(attempts);
});

const picture = { type: "file", mediaType: "image/png", data: "iVBORw0KGgo=" } as const;

test.each([
  ["the whole name", refused(400, "Invalid model name passed in"), { model: "openai/test-model" }],
  [
    "words alone",
    refused(400, "messages.0.content must be a string"),
    { messages: [{ content: expect.stringMatching(/^Look\n\n.*picture/) }] },
  ],
])(
  "asks with %s once the endpoint has refused more, and from then on",
  async (_, refusal, asked) => {
    const done = streamed([{ content: "I see." }]);
    // The first question takes two requests, the refused one and its changed repetition. The
    // second takes one, since the lesson is remembered, which makes three.
    const endpoint = await open(refusal, done, done);
    const content = [{ type: "text" as const, text: "Look" }, picture];
    const request = {
      prompt: [{ role: "user" as const, content }],
      signal: AbortSignal.timeout(9000),
    };
    for (let time = 0; time < 2; time += 1) await askModel(endpoint.access, request, quickly);
    expect(endpoint.requests).toHaveLength(3);
    for (const later of endpoint.requests.slice(1)) expect(later).toMatchObject(asked);
  },
);

test("waits for a busy endpoint, but not for an empty account", async () => {
  // The first two replies mean busy and are waited out. The third has status 429 as well, but its
  // words tell of a used-up quota, which no waiting mends.
  const endpoint = await open(
    refused(429, "Too many requests"),
    refused(529, "Overloaded"),
    refused(429, "You exceeded your current quota"),
  );
  const request = { ...question, signal: new AbortController().signal };
  // With no retries at all, three requests are possible only because waiting for a busy endpoint
  // isn't counted among them.
  const answer = askModel({ ...endpoint.access, retries: 0 }, request, { firstPauseMs: 1 });
  await expect(answer).rejects.toMatchObject({ code: "LLMOutOfCreditsError" });
  expect(endpoint.requests).toHaveLength(3);
});

test("understands a refusal in the place of an answer's first words", async () => {
  const refuse =
    (type: string, message: string): TestReply =>
    (response) => {
      // The status is 200 and the refusal comes as the first event, so only the text can tell what
      // kind it is.
      response.writeHead(200, { "Content-Type": "text/event-stream" });
      response.end(`data: ${JSON.stringify({ type: "error", error: { type, message } })}\n\n`);
    };
  const endpoint = await open(
    refuse("overloaded_error", "Overloaded"),
    refuse("invalid_request_error", "prompt is too long: 9 tokens > 8 maximum"),
  );
  vi.stubEnv("ANTHROPIC_BASE_URL", endpoint.access.baseUrl ?? "");
  // Without a base URL in the access, the address comes from the environment variable stubbed
  // above.
  const access = { ...endpoint.access, model: "anthropic/claude-5", baseUrl: null, retries: 0 };
  const request = { ...question, signal: new AbortController().signal };
  const answer = askModel(access, request, { firstPauseMs: 1 });
  await expect(answer).rejects.toMatchObject({ code: "LLMContextWindowError" });
  expect(endpoint.requests).toHaveLength(2);
});

test("names an address at which nothing or something else answers", async () => {
  const endpoint = await open((response) => response.end("<html>Welcome</html>"));
  const request = { ...question, signal: new AbortController().signal };
  await expect(askModel(endpoint.access, request, quickly)).rejects.toThrow(
    /no endpoint of a language model/,
  );
  // Once closed, the same address refuses connections, so the next question fails without an
  // answer of any kind. The reset below keeps afterEach from closing the endpoint twice.
  await endpoint.close();
  closeEndpoint = () => Promise.resolve();
  await expect(askModel(endpoint.access, request, quickly)).rejects.toThrow(
    /127\.0\.0\.1.*ECONNREFUSED/,
  );
});

test("follows no endpoint to another host", async () => {
  // The expected message has a full stop straight after the host, so the path and the key in the
  // redirect's address must not be in it.
  const endpoint = await open((response) => {
    response.writeHead(307, { Location: "http://elsewhere.example/v1?key=1" }).end();
  });
  const request = { ...question, signal: new AbortController().signal };
  await expect(askModel(endpoint.access, request, quickly)).rejects.toThrow(
    /sends on to http:\/\/elsewhere\.example\. /,
  );
});

const endlessly =
  (type: string, beginning: string, piece: string, status = 200): TestReply =>
  (response) => {
    response.writeHead(status, { "Content-Type": type });
    response.write(beginning);
    const go = () => {
      // Writes until the buffer is full, when write returns false; the "drain" event then goes on.
      // A destroyed response ends the loop, or it would spin forever.
      while (!response.destroyed && response.write(piece));
    };
    response.on("drain", go);
    go();
  };
const long = "x".repeat(500_000);

// The cases differ in where a limit has to take hold: over many complete events, within one line
// that isn't finished, and in a body that has no events.
test.each([
  [
    "words",
    endlessly("text/event-stream", "", `data: {"choices":[{"delta":{"content":"${long}"}}]}\n\n`),
  ],
  ["a line", endlessly("text/event-stream", "data: ", long)],
  ["a page", endlessly("text/html", "", long)],
])("cuts off an endpoint that sends %s without an end", async (_what, reply) => {
  const endpoint = await open(reply);
  const request = { ...question, signal: new AbortController().signal };
  await expect(askModel(endpoint.access, request, quickly)).rejects.toThrow(/was cut off/);
  // Being cut off has the prospect "none", so the flood isn't asked for again.
  expect(endpoint.requests).toHaveLength(1);
});

test("parses no event that holds everybody up, and takes many that are larger together", async () => {
  // The bulk is in a field that isn't part of the answer, so its size counts for the event but not
  // for the length of the text.
  const event = (length: number) =>
    `data: ${JSON.stringify({ choices: [{ delta: { content: "ok" } }], pad: "x".repeat(length) })}\n\n`;
  const answer =
    (...events: string[]): TestReply =>
    (response) => {
      response.writeHead(200, { "Content-Type": "text/event-stream" });
      response.end(events.join("") + 'data: {"choices":[{"delta":{},"finish_reason":"stop"}]}\n\n');
    };
  const request = { ...question, signal: new AbortController().signal };
  // Four events of 4 million characters make 16 million together and pass, while a single one of
  // 12 million below fails: the limit holds for one event, not for their sum.
  const good = await open(answer(...Array(4).fill(event(4_000_000))));
  expect((await askModel(good.access, request, quickly)).text).toBe("okokokok");
  const bad = await open(answer(event(12_000_000)));
  await expect(askModel(bad.access, request, quickly)).rejects.toThrow(/was cut off/);
});

test("leaves a refusal that has no end", async () => {
  const endpoint = await open(endlessly("text/plain", "No. ", long, 400));
  const request = { ...question, signal: new AbortController().signal };
  await expect(askModel(endpoint.access, request, quickly)).rejects.toThrow(/No\. x+$/);
  // The connection closes a little after the failure is thrown, hence the waiting. Without the
  // check, an endless body could go on being received unnoticed.
  await vi.waitFor(async () => expect(await endpoint.connections()).toBe(0));
});

test("ends at once on abort, also between two attempts", async () => {
  // The first reply leaves the request hanging, so the abort hits a running attempt. The second is
  // refused at once, so the abort after 100 ms falls into the pause of 5 seconds.
  for (const reply of [() => {}, refused(503, "Busy")]) {
    const endpoint = await open(reply);
    const signal = AbortSignal.timeout(100);
    const start = Date.now();
    await expect(
      askModel(endpoint.access, { ...question, signal }, { firstPauseMs: 5000 }),
    ).rejects.toThrow(/abort|time/i);
    expect(Date.now() - start).toBeLessThan(1000);
    await endpoint.close();
  }
  closeEndpoint = () => Promise.resolve();
});
