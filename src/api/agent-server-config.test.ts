/*
 * Checks how client options, conversation addresses and working directories are put together. The
 * option tests start from one registered local backend and show which of its values an override
 * replaces, and when nothing of it may be used. The address tests pass the page in as an argument,
 * so they don't depend on window.location.
 */
import { beforeEach, expect, test } from "vitest";
import {
  buildConversationWorkingDirForBackend,
  buildHttpBaseUrl,
  buildWebSocketUrl,
  getAgentServerClientOptions,
  getConversationClientOptions,
} from "./agent-server-config.ts";
import { setRegisteredBackends } from "./backend-registry/active-backend-store.ts";
import { type Backend, NO_BACKEND } from "./backend-registry/backend.ts";

/**
 * The trailing slash is there on purpose: the options must come back without it.
 */
const LOCAL: Backend = { id: "a", name: "", host: "http://a:1/", apiKey: "key", kind: "local" };

beforeEach(() => setRegisteredBackends(() => [LOCAL]));

test("calls go to the active agent server unless they name another", () => {
  const workingDir = "workspace/project";
  expect(getAgentServerClientOptions()).toEqual({ host: "http://a:1", apiKey: "key", workingDir });
  expect(getAgentServerClientOptions({ sessionApiKey: null, apiKey: "other" }).apiKey).toBe(
    "other",
  );
  // An empty text is not null, so it stops the search before the backend's "key" and then becomes
  // undefined.
  expect(getAgentServerClientOptions({ sessionApiKey: "" }).apiKey).toBeUndefined();
  const conversationUrl = "https://b/api/conversations/abc?x=1";
  // The explicit host wins, so conversationUrl supplies only the id, cut off at the question mark.
  // The key still comes from the active backend.
  expect(getConversationClientOptions({ host: "http://c///", conversationUrl })).toEqual({
    baseUrl: "http://c",
    conversationId: "abc",
    apiKey: "key",
    timeout: 60_000,
  });

  const other: Backend = { ...LOCAL, host: "http://other", apiKey: "" };
  expect(getAgentServerClientOptions(other)).toMatchObject({ host: other.host, apiKey: undefined });
  for (const none of [NO_BACKEND, { ...other, kind: "cloud" } as const]) {
    expect(() => getAgentServerClientOptions(none)).toThrow("No backend is configured.");
  }

  setRegisteredBackends(() => [{ ...LOCAL, kind: "cloud" }]);
  expect(() => getAgentServerClientOptions()).toThrow("No backend is configured.");
  // A named host is enough to build options, but the registered cloud's key must not go along.
  expect(getAgentServerClientOptions({ host: "http://c" }).apiKey).toBeUndefined();
});

test("a conversation is reached where its server says, as seen from the page", () => {
  const runtime = "http://localhost:3000/runtime/55313/api/conversations/abc?x=1";
  for (const [page, conversationUrl, address] of [
    ["http://localhost:8000", runtime, "http://localhost:3000/runtime/55313"],
    ["https://localhost:8000", runtime, "https://localhost:3000/runtime/55313"],
    ["http://desk.lan:8000", "http://127.0.0.1:9000/api/conversations/a", "http://desk.lan:9000"],
    ["http://desk.lan:8000", "http://[::1]:9000/api/conversations/a", "http://[::1]:9000"],
    ["http://desk.lan:8000", "/api/conversations/abc", "http://desk.lan:8000"],
    ["http://desk.lan:8000", "no address", "http://desk.lan:8000"],
    ["http://desk.lan:8000", null, "http://desk.lan:8000"],
  ] as const) {
    expect(buildHttpBaseUrl(conversationUrl, new URL(page))).toBe(address);
  }
});

test("an id stays one segment of the path, whatever it holds", () => {
  const page = new URL("http://h");
  const address = (id: string) => buildWebSocketUrl(id, "https://h/rt/api/conversations/a", page);
  expect(address("abc")).toBe("wss://h/rt/sockets/session/abc");
  expect(address("../settings?a")).toBe("wss://h/rt/sockets/session/..%2Fsettings%3Fa");
  expect(address("")).toBeNull();
  // Encoding can't defuse a bare "..", which a URL would resolve as one level up, so it is
  // refused.
  expect(() => address("..")).toThrow("can't be part of an address");
  expect(buildConversationWorkingDirForBackend("ab-cd", "http://a")).toBe("workspace/project/abcd");
});
