/*
 * Runs completeChat against a local endpoint that plays back prepared replies. The tests follow
 * retries, the wording of failures, limits on endless replies, and aborts. Most pass a first pause
 * of 1 ms, so that even five attempts are over quickly.
 */
import { afterEach, expect, test } from "vitest";
import { completeChat } from "./chat-completions.ts";
import { openTestEndpoint, refused, streamed, type TestReply } from "./open-test-endpoint.ts";

const question = { messages: [{ role: "user" as const, content: "Hi" }] };
/**
 * Starts as a function that does nothing and is replaced by open, so afterEach can call it in any
 * case.
 */
let closeEndpoint = () => Promise.resolve();
afterEach(() => closeEndpoint());

async function open(...replies: TestReply[]) {
  const endpoint = await openTestEndpoint(...replies);
  closeEndpoint = endpoint.close;
  return endpoint;
}

test("begins anew when the endpoint is busy and when an answer breaks off", async () => {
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
  const answer = await completeChat(
    endpoint.access,
    {
      ...question,
      signal: new AbortController().signal,
      onDelta: (kind, content) => seen.push(`${kind}: ${content}`),
      onRetry: () => seen.push("again"),
    },
    1,
  );
  // The piece "Hal" was handed on before its answer broke off, so a listener sees it. The final
  // text is "Hello" without it, since each attempt collects anew.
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
    toolCalls: [
      { function: { name: "look", arguments: '{"at":1}' } },
      { function: { name: "wait", arguments: "" } },
    ],
    usage: { promptTokens: 100, completionTokens: 10, cost: 0.01 },
  });
  expect(endpoint.requests.map((request) => request.model)).toEqual(Array(3).fill("test-model"));
});

test.each([
  [401, "LLMAuthenticationError", 1],
  [404, "LLMNotFoundError", 1],
  [400, "LLMBadRequestError", 1],
  [429, "LLMRateLimitError", 5],
])("tells what a %i means, without the key", async (status, code, attempts) => {
  // Five refusals are ready, but only 429 is worth repeating and uses them all. The other statuses
  // end after one request.
  const endpoint = await open(...Array(5).fill(refused(status, "Not with sk-secret")));
  const request = { ...question, signal: new AbortController().signal };
  const failure = completeChat(endpoint.access, request, 1);
  await expect(failure).rejects.toMatchObject({
    code,
    message: expect.stringMatching(/Not with \*\*\*$/),
  });
  expect(endpoint.requests).toHaveLength(attempts);
});

test("names an address at which nothing or something else answers", async () => {
  // The page is no JSON, which counts as a wrong address and isn't tried again.
  const endpoint = await open((response) => response.end("<html>Welcome</html>"));
  const request = { ...question, signal: new AbortController().signal };
  await expect(completeChat(endpoint.access, request, 1)).rejects.toThrow(/no chat-completions/);
  await endpoint.close();
  // The endpoint is closed already, so afterEach must not close it a second time.
  closeEndpoint = () => Promise.resolve();
  await expect(completeChat(endpoint.access, request, 1)).rejects.toThrow(
    /127\.0\.0\.1.*ECONNREFUSED/,
  );
});

const endlessly =
  (type: string, beginning: string, piece: string): TestReply =>
  (response) => {
    response.writeHead(200, { "Content-Type": type });
    response.write(beginning);
    const go = () => {
      // The work is in the condition: write returns false once the buffer is full, and "drain"
      // starts the loop again. When the client cuts the connection, destroyed ends it.
      while (!response.destroyed && response.write(piece));
    };
    response.on("drain", go);
    go();
  };
const long = "x".repeat(500_000);

// Words arrive as events and are counted as they are collected. A line without an end never
// becomes an event, and a page is read as a whole, so these two meet the limit on bytes, after
// about 200 pieces.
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
  await expect(completeChat(endpoint.access, request, 1)).rejects.toThrow(/was cut off/);
  // An endless reply isn't transient, so it isn't asked for again.
  expect(endpoint.requests).toHaveLength(1);
});

test("ends at once on abort, also between two attempts", async () => {
  // The first reply never comes, so the abort hits the request. The second is a refusal, so it
  // hits the pause of 5000 ms. Their errors are worded differently, hence the loose pattern.
  for (const reply of [() => {}, refused(503, "Busy")]) {
    const endpoint = await open(reply);
    const signal = AbortSignal.timeout(100);
    const start = Date.now();
    await expect(completeChat(endpoint.access, { ...question, signal }, 5000)).rejects.toThrow(
      /abort|time/i,
    );
    expect(Date.now() - start).toBeLessThan(1000);
    await endpoint.close();
  }
  closeEndpoint = () => Promise.resolve();
});
