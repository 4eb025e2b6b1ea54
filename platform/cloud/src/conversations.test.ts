/*
 * Runs the cloud end to end over HTTP against a real agent server, both started anew for each test
 * with a fresh home directory. The helper ask sends one request under an organisation's key, start
 * creates a conversation and waits for the end of its start task, and read fetches a single
 * record. Much of the work goes on after the answer to a request, so the tests poll with
 * vi.waitFor where a result comes later.
 */
import { createHmac } from "node:crypto";
import {
  type AppConversation,
  CloudClient,
  ConversationClient,
  type ConversationEvent,
  type Page,
} from "@velquin/agent-server-client";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openTestEndpoint, streamed } from "../../agent-server/src/models/open-test-endpoint.ts";
import { startServer } from "../../agent-server/src/start-server.ts";
import { startCloud } from "./start-cloud.ts";
import type { StartTask } from "./start-task.ts";

const BASE = "/api/v1/app-conversations";
const log = { info() {}, warn() {}, error: console.error };

let home: string;
let agentServer: Awaited<ReturnType<typeof startServer>>;
let cloud: Awaited<ReturnType<typeof startCloud>>;

beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), "cloud-"));
  // The session key must equal the apiKey under runtime below, with which the cloud calls this
  // server.
  const environment = { HOME: home, VQ_SESSION_API_KEYS_0: "runtime key", VQ_SECRET_KEY: "secret" };
  agentServer = await startServer({ host: "127.0.0.1", port: 0, environment, log });
  // Port 0 lets the system pick a free port, so the real address is known only from cloud.address.
  // The two keys belong to different organisations, which the tests of separation rely on.
  cloud = await startCloud({
    port: 0,
    publicUrl: "https://cloud.example",
    keys: new Map([
      ["key", "org-1"],
      ["other key", "org-2"],
    ]),
    runtime: { host: agentServer.address, apiKey: "runtime key" },
    webUrl: null,
    isControlled: true,
    log,
  });
  // The start helper polls within the default limit of vi.waitFor, which is one second, so the
  // plan gets a small step_ms before each test.
  await fetch(`${cloud.address}/__stand-in/start-tasks`, {
    method: "POST",
    body: JSON.stringify({ step_ms: 5 }),
  });
});
afterEach(async () => {
  // The cloud goes first, as it calls the agent server, and the home directory last, as the server
  // works with it. Retries help where a file is still busy for a moment.
  await cloud.close();
  await agentServer.close();
  await rm(home, { recursive: true, force: true, maxRetries: 5 });
});

/**
 * The last parameter chooses the organisation: "key" acts for org-1 and "other key" for org-2.
 */
const ask = <Answer>(path: string, method = "GET", body?: unknown, apiKey = "key") =>
  new CloudClient({
    host: cloud.address,
    apiKey,
    orgId: null,
    timeout: 5000,
  }).request<Answer>({ method, path, body });
async function start(request: Record<string, unknown>): Promise<StartTask> {
  const { id, status } = await ask<StartTask>(BASE, "POST", request);
  expect(status).toBe("WORKING");
  return vi.waitFor(async () => {
    const [task] = await ask<StartTask[]>(`${BASE}/start-tasks?ids=${id}`);
    // Throwing makes vi.waitFor try again, and the status becomes the message if time runs out.
    // ERROR counts as an end too, so that a test can look at a failed start.
    if (task?.status !== "READY" && task?.status !== "ERROR") throw new Error(task?.status);
    return task;
  });
}
/**
 * Gives null for an id that the cloud doesn't know, since the answer holds one entry for each id
 * asked for.
 */
const read = async (id: string) => (await ask<AppConversation[]>(`${BASE}?ids=${id}`))[0];

test("starts a conversation that its runtime carries on", async () => {
  const task = await start({
    initial_message: {
      role: "user",
      content: [{ type: "text", text: "run: echo done > result.txt" }],
    },
    title: "Errand",
    tags: { pinned: "true" },
  });
  expect(task).toMatchObject({ status: "READY", detail: null, request: { title: "Errand" } });
  const id = task.app_conversation_id ?? "";

  // The task is READY before the agent has done its work, so the record is read again until the
  // run has finished.
  const record = await vi.waitFor(async () => {
    const current = await read(id);
    expect(current?.execution_status).toBe("finished");
    return current;
  });
  expect(record).toMatchObject({
    title: "Errand",
    sandbox_status: "RUNNING",
    tags: { pinned: "true" },
  });
  // The page speaks to the runtime by itself, with what stands in the record.
  const host = record?.conversation_url?.replace(/\/api\/.*/, "") ?? "";
  const runtime = new ConversationClient({ host, apiKey: record?.session_api_key ?? "" });
  expect(await runtime.getEventCount(id)).toBeGreaterThan(2);
  const events = await ask<Page<ConversationEvent>>(
    `/api/v1/conversation/${id}/events/search?limit=2`,
  );
  // More than two events exist, as just checked, so a page of two shows that the limit reached the
  // runtime.
  expect(events.items).toHaveLength(2);

  expect(await ask(`${BASE}/${id}/files?path=/workspace/project`)).toEqual(["./result.txt"]);
  expect(await ask(`${BASE}/${id}/file?file_path=/workspace/project/result.txt`)).toBe("done\n");
  await writeFile(join(home, "secret.txt"), "secret");
  // The path resolves to /secret.txt, outside the project, so the cloud answers 404 without asking
  // the runtime.
  const outside = `${BASE}/${id}/file?file_path=/workspace/project/../../secret.txt`;
  await expect(ask(outside)).rejects.toMatchObject({ status: 404 });
});

test("has the organisation's own model answer", async () => {
  const endpoint = await openTestEndpoint(streamed([{ content: "Good morning." }]));
  try {
    const { model, baseUrl: base_url, apiKey: api_key } = endpoint.access;
    const llm = { model, base_url, api_key };
    // The model must be saved before the conversation starts, or the start would go ahead without
    // it.
    await ask("/api/v1/settings", "POST", { agent_settings_diff: { llm } });
    const content = [{ type: "text", text: "Hello" }];
    const { app_conversation_id: id } = await start({ initial_message: { role: "user", content } });
    await vi.waitFor(async () => {
      const { items } = await ask<Page<ConversationEvent>>(
        `/api/v1/conversation/${id}/events/search?limit=50`,
      );
      expect(JSON.stringify(items)).toContain("Good morning.");
    });
  } finally {
    // Closed here even if an expectation fails, because afterEach knows nothing of this endpoint.
    await endpoint.close();
  }
});

test("pauses a sandbox, shares a conversation and forgets it", async () => {
  const { app_conversation_id } = await start({});
  const id = app_conversation_id ?? "";
  const sandbox = (await read(id))?.sandbox_id;
  await ask(`/api/v1/sandboxes/${sandbox}/pause`, "POST");
  const paused = { sandbox_status: "PAUSED", conversation_url: null, session_api_key: null };
  expect(await read(id)).toMatchObject(paused);
  await ask(`/api/v1/sandboxes/${sandbox}/resume`, "POST");
  // Resuming passes through STARTING, when there is no conversation_url yet; RUNNING is waited for
  // on the next line.
  expect(await read(id)).toMatchObject({ sandbox_status: "STARTING", conversation_url: null });
  await vi.waitFor(async () => expect((await read(id))?.sandbox_status).toBe("RUNNING"));

  const readShared = async () =>
    (await fetch(`${cloud.address}/api/shared-conversations?ids=${id}`)).json();
  // The conversation isn't public yet, so its place in the list holds null rather than a record.
  expect(await readShared()).toEqual([null]);
  await ask(`${BASE}/${id}`, "PATCH", { public: true, tags: { pinned: "true" } });
  // Merging { pinned: null, a: "b" } into { pinned: "true" } leaves { a: "b" }. The request
  // doesn't name public, which therefore stays true.
  expect(await ask(`${BASE}/${id}`, "PATCH", { tags: { pinned: null, a: "b" } })).toMatchObject({
    public: true,
    tags: { a: "b" },
  });
  // This is one of the tags that only the cloud sets, so the change is refused.
  await expect(
    ask(`${BASE}/${id}`, "PATCH", { tags: { agentprofileid: "1" } }),
  ).rejects.toMatchObject({ status: 422 });
  const [shared] = await readShared();
  expect(shared.id).toBe(id);
  // Shared records are fetched without any key, so the runtime's key must not turn up anywhere in
  // them.
  expect(JSON.stringify(shared)).not.toContain("runtime key");

  await ask(`${BASE}/${id}`, "DELETE");
  expect(await read(id)).toBeNull();
});

test("opens by its GitLab relay what that serves, and nothing else", async () => {
  const gitlab_broker = { project: "mock-team/tools/deploy", access: "read" };
  expect(await start({ gitlab_broker })).toMatchObject({ status: "READY" });
  // Differs from the accepted request in its project alone, so the refusal must come from that.
  const another = { gitlab_broker: { ...gitlab_broker, project: "velquin-samples/website" } };
  await expect(ask(BASE, "POST", another)).rejects.toMatchObject({
    status: 409,
    response: { detail: { code: "gitlab_relay_selection_invalid" } },
  });
});

test("tells why a start has failed", async () => {
  // With the runtime gone, the request itself is still accepted as WORKING, and the failure shows
  // only in the task.
  await agentServer.close();
  expect(await start({})).toMatchObject({ status: "ERROR", app_conversation_id: null });
  // Puts an empty server in place of the closed one, so that afterEach doesn't close it a second
  // time.
  agentServer = { address: "", close: async () => {} };
});

test("an organisation's automations are its own, and so is what their runs leave", async () => {
  const base = "/api/automation/v1";
  const source = { name: "CI", source: "ci", webhook_secret: "secret of ci" };
  const { webhook_url } = await ask<{ webhook_url: string }>(`${base}/webhooks`, "POST", source);
  const factory = await ask<{ id: string }>(`${base}/factories`, "POST", { name: "Nights" });
  const { id } = await ask<{ id: string }>(`${base}/preset/prompt`, "POST", {
    name: "Nightly",
    factory_id: factory.id,
    prompt: "run: echo done",
    trigger: { type: "event", source: "ci", on: "*" },
  });
  // Compared with toEqual below, so both the list and the total must be empty, not just one of
  // them.
  const none = { automations: [], total: 0 };
  expect(await ask(base, "GET", undefined, "other key")).toEqual(none);
  expect(await ask(`${base}?run_as=others`)).toEqual(none);
  expect(await ask(`${base}?run_as=me`)).toMatchObject({ total: 1 });

  // The signature covers the exact body, so the text signed here and the one sent below must stay
  // the same.
  const signature = createHmac("sha256", source.webhook_secret).update("{}").digest("hex");
  const headers = { "X-Signature-256": signature };
  const sent = await fetch(webhook_url, { method: "POST", headers, body: "{}" });
  expect(sent.status).toBe(202);
  const run = await vi.waitFor(
    async () => {
      const { runs } = await ask<{ runs: { id: string; status: string }[] }>(`${base}/${id}/runs`);
      // An array in toMatchObject must also match in length, so this asks for exactly one run,
      // already completed.
      expect(runs).toMatchObject([{ status: "COMPLETED" }]);
      return runs[0];
    },
    { timeout: 15_000, interval: 200 },
  );
  // The id of a run is also that of its conversation, which is why read finds it.
  expect(await read(run?.id ?? "")).toMatchObject({
    trigger: "automation",
    tags: { automationname: "Nightly" },
    execution_status: "finished",
  });

  const worklogs = (organization: string) =>
    `/api/organizations/${organization}/factories/${factory.id}/worklogs`;
  expect(await ask(worklogs("org-1"))).toMatchObject({ items: [{ entry_count: 1 }] });
  expect(await ask(`${worklogs("org-1")}/worklog/entries?order=desc&limit=20`)).toMatchObject({
    items: [{ author: { name: "Nightly" }, body: "I have followed your instructions." }],
    has_more: false,
  });
  // The other organisation asks under its own name and key for a factory that isn't its own, and
  // must be told that there is none.
  await expect(ask(worklogs("org-2"), "GET", undefined, "other key")).rejects.toMatchObject({
    status: 404,
  });
}, 20_000);
