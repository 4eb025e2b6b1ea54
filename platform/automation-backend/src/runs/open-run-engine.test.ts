import { execFileSync } from "node:child_process";
import { createHmac } from "node:crypto";
import { mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { openTestServer } from "../../../agent-server/src/open-test-server.ts";
import { openTestService } from "../open-test-service.ts";
import { engineOpener } from "./engine-opener.ts";

type Run = {
  id: string;
  status: string;
  conversation_id: string | null;
  bash_command_id: string | null;
  error_detail: string | null;
  cost?: number;
  run_metadata?: { finish_tool_response: unknown };
};

const log = { info: () => {}, warn: () => {}, error: console.error };

const patiently = { timeout: 15_000 };

/** Both servers, and what a user does with them. */
async function openStack() {
  const agentServer = await openTestServer();
  const workspaces = await mkdtemp(join(tmpdir(), "runs-"));
  onTestFinished(() => rm(workspaces, { recursive: true, force: true, maxRetries: 5 }));
  const env: NodeJS.ProcessEnv = {
    AUTOMATION_AGENT_SERVER_URL: agentServer.host,
    AUTOMATION_AGENT_SERVER_API_KEY: "the key",
    AUTOMATION_WORKSPACE_BASE: workspaces,
  };
  const service = await openTestService(env, engineOpener(env, log));
  const post = async (path: string, body?: unknown) => (await service.ask("POST", path, body)).json;
  const trigger = { type: "event", source: "test", on: "*" };

  /** The newest one. */
  const runOf = async (automationId: string): Promise<Run> =>
    (await service.ask("GET", `/v1/${automationId}/runs`)).json.runs[0];
  async function dispatch(path: string, body: Record<string, unknown>): Promise<string> {
    const { id } = await post(path, { name: "Try", trigger, ...body });
    await post(`/v1/${id}/dispatch`);
    return id;
  }
  return {
    agentServer,
    saveSecret: (name: string, value: string) =>
      agentServer.ask("PUT", "/api/settings/secrets", { body: JSON.stringify({ name, value }) }),
    service,
    workspaces,
    runOf,
    dispatch,
    /** Runs a script with these files as its bundle. */
    runScript: async (files: Record<string, string>, body: Record<string, unknown> = {}) => {
      const folder = await mkdtemp(join(workspaces, "bundle-"));
      for (const [name, text] of Object.entries(files)) await writeFile(join(folder, name), text);
      const bundle = execFileSync("tar", ["-czf", "-", "-C", folder, ...Object.keys(files)]);
      const { tarball_path } = await post("/v1/uploads?name=try", new Uint8Array(bundle));
      return dispatch("/v1", { tarball_path, entrypoint: "sh main.sh", ...body });
    },
  };
}

test("an agent works on a task, and its run tells what came of it", async () => {
  const { agentServer, workspaces, dispatch, runOf } = await openStack();
  const prompt = `run: cp event.json seen.json
call: finish {"status":"partial_success","message":"Half of it is done."}`;
  const id = await dispatch("/v1/preset/prompt", { prompt });
  await expect
    .poll(() => runOf(id), patiently)
    .toMatchObject({
      status: "COMPLETED",
      error_detail: null,
      cost: 0,
      run_metadata: {
        finish_tool_response: { status: "partial_success", outcome_summary: "Half of it is done." },
      },
    });
  const { items } = await agentServer.client.searchConversations({ limit: 10 });
  expect(items).toMatchObject([
    {
      title: "Try",
      tags: { automationid: id, automationname: "Try", automationtrigger: "manual" },
    },
  ]);
  const seen = await readFile(join(workspaces, items[0]?.id ?? "", "seen.json"), "utf8");
  expect(JSON.parse(seen)).toMatchObject({ type: "*" });
});

const asksBack = { status: "blocked", outcome_summary: "Which colour?" };
test.each([
  ["fail: The key was refused.", { status: "FAILED", error_detail: "The key was refused." }],
  [
    "ask: Which colour? | Blue | Red",
    { status: "COMPLETED", run_metadata: { finish_tool_response: asksBack } },
  ],
])("%s is told as such", async (prompt, expected) => {
  const { dispatch, runOf } = await openStack();
  const id = await dispatch("/v1/preset/prompt", { prompt });
  await expect.poll(() => runOf(id), patiently).toMatchObject(expected);
});

test("a run that is cancelled, takes too long, or whose conversation goes, really ends", async () => {
  const { agentServer, service, dispatch, runOf } = await openStack();
  const begin = async (body: Record<string, unknown> = {}) => {
    const id = await dispatch("/v1/preset/prompt", { prompt: "run: sleep 60", ...body });
    await expect.poll(async () => (await runOf(id)).conversation_id, patiently).not.toBeNull();
    return { id, run: await runOf(id) };
  };
  const [cancelled, late, stopped, deleted] = await Promise.all([
    begin(),
    begin({ timeout: 2 }),
    begin(),
    begin(),
  ]);
  await service.ask("POST", `/v1/runs/${cancelled.run.id}/cancel`);
  await agentServer.client.interruptConversation(stopped.run.id);
  await agentServer.client.deleteConversation(deleted.run.id);
  const endings: [string, Partial<Run>][] = [
    [cancelled.id, { status: "CANCELLED" }],
    [late.id, { status: "FAILED", error_detail: expect.stringContaining("2 seconds") }],
    [stopped.id, { status: "CANCELLED", error_detail: expect.stringContaining("stopped") }],
    [deleted.id, { status: "CANCELLED", conversation_id: null }],
  ];
  for (const [id, ending] of endings) {
    await expect.poll(() => runOf(id), patiently).toMatchObject(ending);
  }
  for (const { run } of [cancelled, late]) {
    const { execution_status } = await agentServer.client.getConversation(run.id);
    expect(execution_status).toBe("paused");
  }
});

test("agents that come to no end hold up no script", async () => {
  const { dispatch, runScript, runOf } = await openStack();
  const prompt = "run: sleep 60";
  const agents = await Promise.all(
    Array.from({ length: 6 }, () => dispatch("/v1/preset/prompt", { prompt })),
  );
  const script = await runScript({ "main.sh": "exit 0" });
  await expect.poll(() => runOf(script), patiently).toMatchObject({ status: "COMPLETED" });
  const states = await Promise.all(agents.map(async (id) => (await runOf(id)).status));
  expect(states.filter((status) => status === "PENDING")).toHaveLength(1);
});

const setup = { setup_script_path: "prepare it.sh" };
test.each([
  [
    "what it has prepared",
    { "main.sh": "cat prepared", "prepare it.sh": "#!/bin/sh\necho yes > prepared" },
    setup,
    { status: "COMPLETED", conversation_id: null, error_detail: null },
    "yes\n",
  ],
  [
    "the user's secrets, which it doesn't tell",
    { "main.sh": 'test "$SLACK_BOT_TOKEN" && echo "$SLACK_BOT_TOKEN"' },
    {},
    { status: "COMPLETED" },
    "[secret hidden]\n",
  ],
  [
    "no key to the agent server, under whatever name",
    { "main.sh": "env | grep 'the key'; true" },
    {},
    { status: "COMPLETED" },
    "",
  ],
  [
    "nothing, and says so",
    { "main.sh": "echo 'No token.' >&2; exit 3" },
    {},
    { status: "FAILED", error_detail: "Process exited with code 3: No token." },
    "",
  ],
  [
    "no preparation",
    { "main.sh": "echo never", "prepare it.sh": "#!/bin/sh\nexit 4" },
    setup,
    { status: "FAILED", error_detail: expect.stringContaining("setup script") },
    "",
  ],
])("a script runs with %s", async (_, files, body, expected, printed) => {
  const { agentServer, saveSecret, runScript, runOf } = await openStack();
  await saveSecret("SLACK_BOT_TOKEN", "xoxb-0123456789");
  await saveSecret("AUTHORIZATION", "Bearer the key");
  const id = await runScript(files, body);
  await expect.poll(() => runOf(id), patiently).toMatchObject(expected);
  const query = `kind__eq=BashOutput&command_id__eq=${(await runOf(id)).bash_command_id}`;
  const output = await (await agentServer.ask("GET", `/api/bash/events/search?${query}`)).json();
  const texts = output.items.map(({ stdout }: { stdout?: string }) => stdout ?? "");
  expect(texts.join("")).toBe(printed);
});

test("a script ends its run with a report, for which it needs its own key", async () => {
  const { saveSecret, service, workspaces, runScript, runOf } = await openStack();
  await saveSecret("SLACK_BOT_TOKEN", "xoxb-0123456789");
  const automationId = await runScript({
    "main.sh": 'printf "$AUTOMATION_CALLBACK_API_KEY" > key; sleep 60',
  });
  const { id } = await runOf(automationId);
  const report = async (key: string) => {
    const body = { status: "FAILED", error: "No channel for xoxb-0123456789.", run_id: id };
    const headers = { Authorization: `Bearer ${key}` };
    return (await service.ask("POST", `/v1/runs/${id}/callback`, body, headers)).status;
  };
  const readKey = () => readFile(join(workspaces, id, "key"), "utf8").catch(() => "");
  await expect.poll(readKey, patiently).toHaveLength(64);
  expect(await report("other")).toBe(401);
  expect(await report(await readKey())).toBe(200);
  expect(await runOf(automationId)).toMatchObject({
    status: "FAILED",
    error_detail: "No channel for [secret hidden].",
  });
});

test("a report that can't be rid of secrets tells only that the script has failed", async () => {
  const env = {
    AUTOMATION_AGENT_SERVER_URL: "http://127.0.0.1:1",
    AUTOMATION_AGENT_SERVER_API_KEY: "the key",
    AUTOMATION_WORKSPACE_BASE: tmpdir(),
  };
  const { ask } = await openTestService(env, engineOpener(env, { ...log, error: () => {} }));
  const { tarball_path } = (await ask("POST", "/v1/uploads", new Uint8Array([1]))).json;
  const trigger = { type: "event", source: "test", on: "*" };
  const script = { name: "Try", trigger, tarball_path, entrypoint: "true" };
  const { id } = (await ask("POST", "/v1", script)).json;
  const run = (await ask("POST", `/v1/${id}/dispatch`)).json;
  const key = createHmac("sha256", "the key").update(run.id).digest("hex");
  const report = { status: "FAILED", error: "No channel for xoxb-0123456789." };
  const headers = { Authorization: `Bearer ${key}` };
  expect((await ask("POST", `/v1/runs/${run.id}/callback`, report, headers)).status).toBe(200);
  const { runs } = (await ask("GET", `/v1/${id}/runs`)).json;
  expect(runs).toMatchObject([{ status: "FAILED", error_detail: "It has failed." }]);
});
