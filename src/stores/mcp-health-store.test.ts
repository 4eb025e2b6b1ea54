/*
 * Checks how the answer to a server test becomes a verdict, which changes to a server give it
 * another health key, and which of several overlapping tests may set the verdict. The first two
 * are tables over pure functions. The last runs real probes against a test agent server, whose
 * delayed answers force the order in which they finish.
 */
import type { McpTestResponse } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import type { InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";
import {
  clearMcpServerHealth,
  getMcpServerHealthKey,
  interpretMcpTestResponse,
  probeMcpServerHealth,
  useMcpHealthStore,
} from "./mcp-health-store.ts";

const github = {
  id: "github",
  name: "github",
  type: "shttp",
  url: "https://api.githubcopilot.com/mcp/",
} as const;

const failure = (error_kind: string, error: string) =>
  ({ ok: false, error, error_kind }) as McpTestResponse;
/**
 * Without is_error the answer has no tool_result at all, as when no tool was called.
 */
const checked = (tools: string[], is_error?: boolean): McpTestResponse => ({
  ok: true,
  tools,
  ...(is_error !== undefined && { tool_result: { text: "", is_error } }),
});

// Only the vague kinds, connection and unknown, are searched for signs of a refusal, so a timeout
// stays a timeout. The pattern wants 401 or 403 as a whole number, which 4010 isn't.
test.each<[McpTestResponse, health: object]>([
  [failure("connection", "HTTP 401: who are you?"), { kind: "credentials" }],
  [failure("unknown", "invalid_api_key"), { kind: "credentials" }],
  [failure("timeout", "Unauthorized"), { kind: "timeout" }],
  [failure("connection", "on port 4010"), { kind: "connection" }],
  [checked(["get_me"], false), { verification: "verified", toolCount: 1 }],
  [checked(["get_me"]), { verification: "connectivity-only" }],
  [checked(["a", "b"], false), { verification: "connectivity-only", toolCount: 2 }],
])("%j says %j", (response, health) => {
  expect(interpretMcpTestResponse(github, response)).toMatchObject(health);
});

// Header names count in any order, their values don't. A change of strategy changes the key,
// except on a cloud, where a bearer credential and a plain Authorization header have to match.
test.each<[isSame: boolean, one: object, other: object, kind?: "local" | "cloud"]>([
  [true, { headers: { A: "1", B: "2" } }, { headers: { B: "*", A: "*" } }],
  [false, { headers: { A: "1" } }, { headers: { B: "1" } }],
  [
    true,
    { auth: { strategy: "bearer", value: "a" } },
    { auth: { strategy: "bearer", value: "b" } },
  ],
  [
    false,
    { auth: { strategy: "bearer", value: "a" } },
    { auth: { strategy: "api_key", value: "a" } },
  ],
  [
    true,
    { auth: { strategy: "bearer", value: "a" } },
    { headers: { Authorization: "*" } },
    "cloud",
  ],
  [false, { auth: { strategy: "bearer", value: "a" } }, { auth: { strategy: "none" } }],
  [false, { auth: { strategy: "oauth2" } }, {}],
  [false, {}, { name: "github_1" }],
])("%s: %j keeps its verdict as %j", (isSame, one, other, kind = "local") => {
  const [key, otherKey] = [one, other].map((fields) =>
    getMcpServerHealthKey({ ...github, ...fields } as InstalledMcpServer, {
      backend: { id: "a", name: "A", host: "", apiKey: "", kind },
      orgId: null,
    }),
  );
  expect(key === otherKey).toBe(isSame);
});

test("only the newest test of a server counts, and none after the server has changed", async () => {
  const { backend, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  const environment = { backend, orgId: null };
  const key = getMcpServerHealthKey(github, environment);
  const answer = { method: "POST", path: "/api/mcp/test", status: 200, times: 1 };
  await setFaults(
    { ...answer, body: checked(["a"]), delay_ms: 300 },
    { ...answer, body: checked(["a", "b"]) },
    { ...answer, body: checked([]), delay_ms: 100 },
  );
  const late = probeMcpServerHealth(github);
  // Gives the first request time to reach the server and take the answer that is delayed by 300
  // ms. The second probe then finishes first with two tools, and the late answer with one must not
  // replace them.
  await new Promise((resolve) => setTimeout(resolve, 100));
  await probeMcpServerHealth(github);
  await late;
  expect(useMcpHealthStore.getState()[key]).toMatchObject({ toolCount: 2 });

  const outdated = probeMcpServerHealth(github);
  // Clearing removes the "checking" entry with its check id, so the pending probe finds nothing to
  // finish and its verdict is dropped.
  clearMcpServerHealth(github, environment);
  await outdated;
  expect(useMcpHealthStore.getState()[key]).toBeUndefined();
});
