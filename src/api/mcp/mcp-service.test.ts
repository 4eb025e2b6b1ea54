// @vitest-environment jsdom
import { type ChildProcess, spawn } from "node:child_process";
import { join } from "node:path";
import { createInterface } from "node:readline";
import type { McpServerEntry } from "@velquin/agent-server-client";
import { expect, onTestFinished, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { flattenMcpConfig, type InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";
import { McpService } from "./mcp-service.ts";

/**
 * The library demands this key and the stored entry holds it; the settings that the page reads
 * show MASK in its place.
 */
const KEY = "open sesame 4711";
const MASK = "**********";
const TOOLS = ["find_book", "terminal", "misbehave"];

async function openAgentServer() {
  const server = await openTestAgentServer();
  // Every test opens a server of its own, so settings cached from an earlier one must not answer
  // for it.
  SettingsService.invalidateCache();
  setRegisteredBackends(() => [server.backend]);
  setActiveBackendSelection({ backendId: server.backend.id, orgId: null });
  return server;
}

/** A library that lets nobody in without the key. */
async function openLibrary(): Promise<string> {
  const program = join(
    import.meta.dirname,
    "../../../platform/agent-server/src/mcp/rehearsal-server.ts",
  );
  // Port 0 lets the system pick a free port, so the address is known only once the program prints
  // it. The tsx import lets Node run the TypeScript source.
  const args = ["--import", "tsx", program, "--port", "0"];
  const library: ChildProcess = spawn(process.execPath, args, {
    env: { ...process.env, REHEARSAL_API_KEY: KEY },
    stdio: ["ignore", "pipe", "inherit"],
  });
  // Registered right after the start, before anything below can throw, so the process ends with
  // the test even when the library never opens.
  onTestFinished(() => void library.kill());
  if (!library.stdout) throw new Error("The library says nothing.");
  // The first line printed is the address. If the output ends without a line, the loop runs zero
  // times and the error below is thrown.
  for await (const address of createInterface({ input: library.stdout })) return address;
  throw new Error("The library has not opened.");
}

test("a stored server is tested with the secrets that the page only knows masked", async () => {
  await openAgentServer();
  const url = await openLibrary();
  const entry: McpServerEntry = {
    transport: "http",
    url,
    headers: { "X-Reader": "anna" },
    auth: { strategy: "bearer", value: KEY },
  };
  await SettingsService.createMcpServer("library", entry);
  const { mcp_config } = await SettingsService.readSettings();
  expect(mcp_config.library).toMatchObject({ auth: { value: MASK } });
  const [server] = flattenMcpConfig(mcp_config) as [InstalledMcpServer];

  // This copy of the server holds only the mask, while the library wants KEY. An ok therefore
  // proves that the key was put back on the way. With an empty id the stored entry isn't found,
  // and the test fails.
  expect(await McpService.testServer(server)).toMatchObject({ ok: true, tools: TOOLS });
  // Nobody knows yet what a new one keeps.
  expect(await McpService.testServer({ ...server, id: "" })).toMatchObject({ ok: false });
});

/**
 * The token is a plain word, so that the answers below can quote it and show whether it gets
 * masked. The empty id stands for a server that is not stored yet.
 */
const github: InstalledMcpServer = {
  id: "",
  name: "github",
  type: "shttp",
  url: "https://api.githubcopilot.com/mcp",
  auth: { strategy: "bearer", value: "wordy" },
};
const TEST = { method: "POST", path: "/api/mcp/test" };

// An ok from the server is not the last word. When the credential check, here a call of get_me,
// ends in an error, the answer turns into a failure of kind "credentials", with a text of its own
// if the tool gave none. In the last row the server offers no get_me, so the failed tool result
// doesn't count against it.
test.each<[answer: object, told: object]>([
  [
    { ok: false, error: "wordy is wrong", error_kind: "connection" },
    { ok: false, error: `${MASK} is wrong`, error_kind: "connection" },
  ],
  [
    { ok: true, tools: ["get_me"], tool_result: { text: "wordy is wrong", is_error: true } },
    { ok: false, error: `${MASK} is wrong`, error_kind: "credentials" },
  ],
  [
    { ok: true, tools: ["get_me"], tool_result: { text: "", is_error: true } },
    { ok: false, error: "tool call failed", error_kind: "credentials" },
  ],
  [{ ok: true, tools: ["a"], tool_result: { text: "b", is_error: true } }, { ok: true }],
])("the answer %j is told as %j", async (body, told) => {
  const { setFaults } = await openAgentServer();
  await setFaults({ ...TEST, status: 200, body });
  expect(await McpService.testServer(github)).toMatchObject(told);
});

test("an error is thrown without the secrets that it quotes", async () => {
  const { setFaults } = await openAgentServer();
  // The secret sits deep inside the body. The masking has to reach it there and leave the status,
  // the structure and the other texts as they are.
  await setFaults({ ...TEST, status: 400, body: { detail: [{ msg: "No wordy", loc: ["a"] }] } });
  await expect(McpService.testServer(github)).rejects.toMatchObject({
    status: 400,
    response: { detail: [{ msg: `No ${MASK}`, loc: ["a"] }] },
  });
});

test("a cloud gets credentials as headers, and no programs", async () => {
  const { planAnswer, getRequests } = await openTestCloud();
  const path = "/api/v1/mcp/test";
  const program = { id: "", name: "a", type: "stdio", command: "a" } as const;
  // No answer is planned for this one, as the service replies by itself. The list of requests
  // below holds two entries, which proves that nothing was sent.
  expect(await McpService.testServer(program)).toEqual({ ok: true, tools: [] });

  await planAnswer("POST", path, 200, { ok: true, tools: ["get_me"] });
  // The id goes out as the name, ahead of "github". The 1500 milliseconds become 1.5 seconds, and
  // the bearer token moves into an Authorization header, so the request has no auth.
  await McpService.testServer({ ...github, id: "mine", timeout: 1500 });
  await planAnswer("POST", path, 200, { ok: false, error: "No tokens", error_kind: "unknown" });
  // OAuth has no credential to turn into a header, so auth stays. Its step time is 120 seconds
  // whatever the timeout says, and the empty id lets the name "github" through.
  await McpService.testServer({ ...github, timeout: 0, auth: { strategy: "oauth2" } });
  const tests = (await getRequests()).filter((request) => request.path === path);
  // The test's cloud masks what it remembers.
  expect(tests.map(({ body }) => body)).toEqual([
    {
      server: {
        type: "http",
        url: github.type === "shttp" && github.url,
        headers: { Authorization: MASK },
      },
      name: "mine",
      timeout: 1.5,
      tool_call: { name: "get_me", arguments: {} },
    },
    expect.objectContaining({
      server: { type: "http", url: expect.any(String), auth: { strategy: "oauth2" } },
      name: "github",
      timeout: 120,
    }),
  ]);
});

const START = { method: "POST", path: "/api/mcp/oauth/start", status: 200 };
/**
 * The path ends in the job_id that the start answers below give.
 */
const STATUS = { method: "GET", path: "/api/mcp/oauth/status/1", status: 200 };
const running = { status: "running", callback_ready: true };
const oauth_state = { tokens: { access_token: "t" } };
const page = "https://service.example/sign-in";

// Each row holds the answer to the start, the answers to the status questions in their order, the
// addresses that the window shows, and the result. Rows without statuses end before the first
// question. The script address is never shown, and the sign-in fails as if it had not begun.
test.each<[name: string, start: object, statuses: object[], shown: string[], told: object]>([
  [
    "a user who signs in",
    { ok: true, job_id: "1", authorization_url: page },
    [running, { status: "succeeded", tools: ["a"], oauth_state }],
    [page],
    { ok: true, tools: ["a"], oauth_state },
  ],
  [
    "tokens that still hold",
    { ok: true, job_id: "1" },
    [{ status: "succeeded" }],
    [],
    { ok: true, tools: [] },
  ],
  [
    "a script as the service's page",
    { ok: true, job_id: "1", authorization_url: "javascript:alert(1)" },
    [],
    [],
    { ok: false, error: "Could not start OAuth authorization", error_kind: "unknown" },
  ],
  [
    "a service that refuses",
    { ok: false, error: "No wordy", error_kind: "connection" },
    [],
    [],
    { ok: false, error: `No ${MASK}`, error_kind: "connection" },
  ],
  [
    "a user who doesn't sign in",
    { ok: true, job_id: "1", authorization_url: page },
    [running, { status: "failed", error_kind: "timeout", authorization_url: page }],
    [page],
    { ok: false, error: "OAuth authorization was not completed", error_kind: "authorization" },
  ],
])("%s", async (_name, start, statuses, shown, told) => {
  const { setFaults } = await openAgentServer();
  // With times: 1 each status answers a single question, so the next question gets the next one:
  // first running, then the outcome.
  await setFaults(
    { ...START, body: start },
    ...statuses.map((body) => ({ ...STATUS, body, times: 1 })),
  );
  const show = vi.fn<(address: string) => void>();
  const signInWindow = { isBlocked: false, show, close: vi.fn<() => void>() };
  // The client secret is the word that the refusing service quotes, so that row shows that secrets
  // inside the OAuth settings are masked too.
  const server: InstalledMcpServer = {
    ...github,
    auth: { strategy: "oauth2", authentication: { type: "oauth", client_secret: "wordy" } },
  };
  // toEqual allows no further fields, so nothing else from the status, such as its
  // authorization_url, may slip into the result.
  expect(await McpService.authorizeOAuth(server, { openWindow: () => signInWindow })).toEqual(told);
  expect(show.mock.calls.flat()).toEqual(shown);
  // Holds for every row: the window must not stay open after a success, a refusal or a failed
  // start.
  expect(signInWindow.close).toHaveBeenCalled();
});

test.each([
  ["that the browser has not opened", true],
  ["of a user who has closed the dialog", false],
])("nobody waits for a window %s", async (_window, isBlocked) => {
  const { setFaults } = await openAgentServer();
  // The status has no times and stays at running, so the job itself never finishes. Only the
  // blocked window or the abort can end the wait.
  await setFaults(
    { ...START, body: { ok: true, job_id: "1", authorization_url: page } },
    { ...STATUS, body: running },
  );
  const dialog = new AbortController();
  // Showing the page aborts at once, as if the user closed the dialog the moment the sign-in
  // appeared. In the other row isBlocked alone has to be enough.
  const signInWindow = { isBlocked, show: () => dialog.abort(), close() {} };
  const options = { signal: dialog.signal, openWindow: () => signInWindow };
  expect(await McpService.authorizeOAuth(github, options)).toMatchObject({
    error_kind: "authorization",
  });
});
