/*
 * Checks what `CloudClient` sends through a proxy and how it reports the proxy's failure, against
 * a local server that records requests. The tests share that server and depend on their order: its
 * record grows from test to test, and the last one replaces its answer.
 */
import { afterAll, expect, test } from "vitest";
import { startRecordingServer } from "../testing/recording-server.ts";
import { CloudClient } from "./cloud-client.ts";

const server = await startRecordingServer();
afterAll(() => server.close());

/**
 * Milliseconds here: 30_000 arrives at the proxy as `timeout_seconds: 30` when a request names no
 * timeout of its own.
 */
const cloud = { host: "https://cloud.example", apiKey: "cloud-key", orgId: null, timeout: 30_000 };
const proxy = { host: server.host, headers: { "X-Session-API-Key": "session-key" } };

test("a request travels inside one to the proxy, each with its own key", async () => {
  const client = new CloudClient({ ...cloud, proxy });
  await client.request({
    method: "PATCH",
    path: "/api/v1/things?limit=1",
    body: { a: null },
    headers: { "X-Org-Id": "org" },
  });
  // The first entry belongs to this test only as long as it is the first to send a request.
  const [request] = server.received;
  expect(request?.line).toBe("POST /api/cloud-proxy");
  expect(request?.headers["x-session-api-key"]).toBe("session-key");
  // The cloud's key is inside the body, and the proxy's own key was a header around it. The null
  // in `body` has to survive the wrapping.
  expect(JSON.parse(request?.body ?? "")).toEqual({
    host: "https://cloud.example",
    method: "PATCH",
    path: "/api/v1/things?limit=1",
    headers: { "X-Org-Id": "org", Authorization: "Bearer cloud-key" },
    body: { a: null },
    timeout_seconds: 30,
  });
});

test("a runtime gets its session key in place of the cloud's", async () => {
  await new CloudClient({ ...cloud, proxy }).request({
    method: "GET",
    path: "/server_info",
    hostOverride: "https://runtime.example",
    authMode: "none",
    sessionApiKey: "runtime-key",
    timeoutSeconds: 5,
  });
  // The comparison would fail on an extra `Authorization`, so it proves that "none" holds back the
  // API key although the client has one. A request without a body has no `body` here.
  expect(JSON.parse(server.received.at(-1)?.body ?? "")).toEqual({
    host: "https://runtime.example",
    method: "GET",
    path: "/server_info",
    headers: { "X-Session-API-Key": "runtime-key" },
    timeout_seconds: 5,
  });
});

test("a cloud that can't be reached says so in the cause of the error", async () => {
  // Stays in place for whatever runs afterwards, so a test that needs the server's first answer
  // belongs above this one.
  server.answer = (_request, response) => {
    response.writeHead(502, { "Content-Type": "application/json" });
    response.end('{"detail":"Network error: the cloud could not be reached"}');
  };
  const client = new CloudClient({ ...cloud, proxy });
  await expect(client.request({ method: "GET", path: "/" })).rejects.toMatchObject({
    name: "HttpError",
    status: 502,
    cause: "Network error: the cloud could not be reached",
  });
});
