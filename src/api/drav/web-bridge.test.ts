// @vitest-environment jsdom
import { beforeEach, expect, onTestFinished, test } from "vitest";
import { startRecordingServer } from "../../../platform/agent-server-client/src/testing/recording-server.ts";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import {
  createDravWebBridgeClient,
  getDravWebBridgeHeaders,
  probeDravWebBridge,
} from "./web-bridge.ts";

let server: Awaited<ReturnType<typeof startRecordingServer>>;
// Each test gets a server of its own, so its recorded requests start empty and index 0 is the
// test's first call.
beforeEach(async () => {
  server = await startRecordingServer();
  onTestFinished(server.close);
});

/**
 * Holds for all later requests until the next call replaces it.
 */
function answerWith(status: number, body: string): void {
  server.answer = (_request, response) => void response.writeHead(status).end(body);
}

// Both the HTTP status and a literal true in the body have to agree. A page of HTML, as a server
// may send for unknown paths, fails to parse and counts as no bridge.
test.each([
  [200, '{"ok":true}', true],
  [200, '{"ok":"true"}', false],
  [200, "null", false],
  [200, "<!DOCTYPE html>", false],
  [503, '{"ok":true}', false],
])("a server that answers %s %s: %s", async (status, body, hasBridge) => {
  answerWith(status, body);
  expect(await probeDravWebBridge(server.host)).toBe(hasBridge);
});

test("a server that does not answer in time has no bridge", async () => {
  // The request stays open, so only the probe's own timeout of 50 ms can end it.
  server.answer = () => {};
  expect(await probeDravWebBridge(server.host, 50)).toBe(false);
});

test("a call carries its arguments, and fails with what the server says", async () => {
  const bridge = createDravWebBridgeClient(server.host);
  answerWith(200, '{"result":["session"]}');
  expect(await bridge.listConfigSessions("config", { pageSize: 2 })).toEqual(["session"]);
  expect(server.received[0]).toMatchObject({
    line: "POST /drav/rpc/listConfigSessions",
    body: '{"args":["config",{"pageSize":2}]}',
  });

  // The status in the body wins over that of the response: 401, not 500.
  answerWith(500, '{"error":{"message":"Sign in first.","status":401}}');
  await expect(bridge.getAuthState()).rejects.toMatchObject({
    message: "Sign in first.",
    status: 401,
  });
  // This body isn't JSON, so message and status both come from the response itself.
  answerWith(502, "<html>");
  await expect(bridge.getAuthState()).rejects.toMatchObject({
    message: "502 Bad Gateway",
    status: 502,
  });
});

test("the session key goes to the page's own origin only", () => {
  const backend = (id: string, host: string, apiKey: string): Backend => ({
    id,
    name: id,
    host,
    apiKey,
    kind: "local",
  });
  // The foreign backend comes first, yet its key is passed over because its host isn't the page's
  // origin. The served one's key is sent without the spaces around it.
  setRegisteredBackends(() => [
    backend("elsewhere", "https://elsewhere.example", "other key"),
    backend("served", location.origin, " typed key "),
  ]);
  expect(getDravWebBridgeHeaders()).toEqual({ "X-Session-API-Key": "typed key" });
  expect(getDravWebBridgeHeaders("https://elsewhere.example")).toEqual({});
  // A key that the page itself carries goes before those of the registered backends.
  globalThis.__AGENT_TAVREL_SESSION_API_KEY__ = "page key";
  expect(getDravWebBridgeHeaders(location.origin)).toEqual({ "X-Session-API-Key": "page key" });
});
