/*
 * Runs `HttpClient` and `path` against a real local server and checks what callers get for
 * answers, refusals, aborts, oversized bodies and redirects. The tests share one recording server:
 * each puts a handler in `server.answer`, which stays in force until the next assignment, and then
 * sends its requests. Because of this shared handler the requests are awaited one after another,
 * and running them side by side would mix up their answers.
 */
import { Readable } from "node:stream";
import { afterAll, expect, test } from "vitest";
import { startRecordingServer } from "../testing/recording-server.ts";
import { HttpClient } from "./http-client.ts";
import { path } from "./path.ts";

const server = await startRecordingServer();
afterAll(() => server.close());

function answerWith(status: number, mediaType: string, body: string) {
  server.answer = (_request, response) => {
    response.writeHead(status, { "Content-Type": mediaType }).end(body);
  };
}

test("an answer is parsed by its media type", async () => {
  const client = new HttpClient({ host: server.host, apiKey: "key" });
  // The last row's body is valid JSON under a media type that isn't, so a client that parsed it
  // anyway would lose the quotes and fail.
  for (const [mediaType, body, value] of [
    ["application/json; charset=utf-8", '{"a_b":1}', { a_b: 1 }],
    ["application/problem+json", "null", null],
    ["application/json", "", undefined],
    ["text/javascript", '"use strict"', '"use strict"'],
  ] as const) {
    answerWith(200, mediaType, body);
    expect(await client.get("/")).toEqual(value);
  }
  // The handler of the last row still answers here, so both calls get the script with its quotes.
  const text = await client.get("/", { responseType: "text" });
  const blob = await client.get<Blob>("/", { responseType: "blob" });
  expect([text, await blob.text()]).toEqual(['"use strict"', '"use strict"']);
  expect(server.received[0]?.headers["x-session-api-key"]).toBe("key");
});

test("a refusal carries the status and what the server said", async () => {
  const client = new HttpClient({ host: server.host });
  // All three come as "text/html": a refusal is tried as JSON whatever its media type, and an
  // empty one gives null where a successful answer gives undefined.
  for (const [status, body, response] of [
    [404, '{"detail":"Not found"}', { detail: "Not found" }],
    [502, "<h1>Bad gateway</h1>", "<h1>Bad gateway</h1>"],
    [401, "", null],
  ] as const) {
    answerWith(status, "text/html", body);
    const error = { name: "HttpError", message: `HTTP ${status}`, status, response };
    await expect(client.get("/")).rejects.toMatchObject(error);
  }
});

test("a request ends with its time, its signal or its client, also while the body arrives", async () => {
  server.answer = (request, response) => {
    // The first bytes let `fetch` resolve, so the abort strikes while the body is being read;
    // "/silent" is aborted before there is any response.
    if (request.line.endsWith("/slow-body")) response.write("half");
  };
  for (const target of ["/silent", "/slow-body"]) {
    await expect(
      new HttpClient({ host: server.host, timeout: 100 }).get(target),
    ).rejects.toMatchObject({ name: "TimeoutError", message: "Request timeout after 100 ms" });

    const client = new HttpClient({ host: server.host });
    // This signal's own reason is a "TimeoutError", yet the client reports "AbortError", because
    // only its own timer counts as a timeout.
    const signal = AbortSignal.timeout(100);
    await expect(client.get(target, { signal })).rejects.toMatchObject({ name: "AbortError" });

    setTimeout(() => client.close(), 100);
    await expect(client.get(target)).rejects.toMatchObject({ name: "AbortError" });
    // Closing twice does no harm, and a closed client stays closed: the next request fails at
    // once.
    client.close();
    await expect(client.get(target)).rejects.toMatchObject({ name: "AbortError" });
  }
});

test("an answer without end is given up, and a download is not", async () => {
  let wasClosed = Promise.resolve();
  const sendUntilClosed = (status: number, size = Infinity) => {
    server.answer = (_request, response) => {
      wasClosed = new Promise((resolve) => response.on("close", resolve));
      response.writeHead(status, { "Content-Type": "application/json" });
      const chunk = Buffer.alloc(1_000_000, " ");
      Readable.from(
        (function* () {
          for (let sent = 0; sent < size; sent += chunk.length) yield chunk;
        })(),
      ).pipe(response);
    };
  };
  const client = new HttpClient({ host: server.host });
  for (const status of [200, 500]) {
    sendUntilClosed(status);
    await expect(client.get("/")).rejects.toThrow(`The backend at ${server.host} sent more than`);
    // Resolves only when the connection has closed, which shows that the client stopped the
    // endless sender and didn't just reject.
    await wasClosed;
  }
  // These 101 chunks of 1,000,000 bytes are one more than the limit of 100,000,000 lets through,
  // but a successful blob isn't counted.
  sendUntilClosed(200, 101_000_000);
  const file = await client.get<Blob>("/", { responseType: "blob" });
  expect(file.size).toBe(101_000_000);
});

test("an answer with more parts than a page can hold is refused, and a long text is not", async () => {
  const client = new HttpClient({ host: server.host });
  const answerWith = (text: string) => {
    server.answer = (_request, response) =>
      response.writeHead(200, { "Content-Type": "application/json" }).end(text);
  };
  // One bracket more than the 2,000,000 allowed, so the count refuses the text before `JSON.parse`
  // sees it.
  answerWith("[".repeat(2_000_001));
  await expect(client.get("/")).rejects.toThrow("too many parts");
  // Commas and brackets inside a string must not count, nor may the escaped quotes end it: of some
  // 7,000,000 characters only the outer "[" is counted.
  const text = '\\",[{'.repeat(1_000_000);
  answerWith(JSON.stringify([text]));
  expect(await client.get("/")).toEqual([text]);
});

test("without an answer the platform's own error comes through", async () => {
  const gone = await startRecordingServer();
  await gone.close();
  await expect(new HttpClient({ host: gone.host }).get("/")).rejects.toThrow("fetch failed");
});

test("no name, path or redirect leads a request elsewhere", async () => {
  for (const name of ["", ".", ".."]) expect(() => path`/api/profiles/${name}`).toThrow(TypeError);
  expect(path`/api/profiles/${"../a"}/rename`).toBe("/api/profiles/..%2Fa/rename");
  const client = new HttpClient({ host: server.host, apiKey: "key" });
  await expect(client.get("@example.com/")).rejects.toThrow('must begin with "/"');

  const other = await startRecordingServer();
  server.answer = (_request, response) => {
    // A 307 keeps the method and the body, so following it would hand the post to the other
    // server.
    response.writeHead(307, { Location: other.host }).end();
  };
  await expect(client.post("/", "text")).rejects.toThrow("fetch failed");
  expect(other.received).toEqual([]);
  await other.close();
});
