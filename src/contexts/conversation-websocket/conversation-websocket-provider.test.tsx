// @vitest-environment jsdom
import { ConversationClient } from "@velquin/agent-server-client";
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { useExecutionStatusStore } from "#/stores/execution-status-store.ts";
import { openTestPage, registerTestBackend, startTestConversation } from "./open-test-page.tsx";

const API_KEY = "the session key";
/**
 * Resolved from the working directory, so the tests have to be started from the directory that
 * holds `platform`.
 */
const PROGRAM = join(process.cwd(), "platform/agent-server/src/main.ts");

/** A server that can be killed, and started again with what it had written. */
async function openMortalServer() {
  const directory = await mkdtemp(join(tmpdir(), "mortal-server-"));
  let child: ChildProcess;
  // Port 0 lets the system pick a free one. `start` then keeps the real port here, so that a
  // second start listens where the first did and `host` still leads to it.
  let port = "0";

  async function kill(): Promise<void> {
    // A process that a signal has ended emits no second "exit": without this, the clean-up after a
    // test that left its server killed would wait until it times out.
    if (child.signalCode) return;
    // Listens before the signal goes out, so that the exit can't be missed.
    const gone = once(child, "exit");
    child.kill("SIGKILL");
    await gone;
  }
  async function start(): Promise<void> {
    // Replaces the environment of the test run instead of adding to it. `HOME` is the same
    // directory at every start.
    const environment = {
      PATH: process.env.PATH,
      HOME: directory,
      VQ_SESSION_API_KEYS_0: API_KEY,
      VQ_SECRET_KEY: "secret",
      LOG_LEVEL: "INFO",
    };
    child = spawn(process.execPath, ["--import", "tsx", PROGRAM, "--port", port], {
      env: environment,
      stdio: ["ignore", "pipe", "inherit"],
    });
    // The port is looked for in the first piece of output alone, so the address has to be in it.
    const [line] = await once(child.stdout ?? child, "data");
    port = /http:\S+:(\d+)/.exec(String(line))?.[1] ?? "";
  }

  // The process goes first: while it runs, it could still write into the directory that is being
  // removed.
  onTestFinished(async () => {
    await kill();
    await rm(directory, { recursive: true, force: true, maxRetries: 5 });
  });
  await start();
  const host = `http://127.0.0.1:${port}`;
  const backend: Backend = { id: "test", name: "Test", host, apiKey: API_KEY, kind: "local" };
  return { backend, kill, start };
}

const eventually = (check: () => unknown) => vi.waitFor(check);
const getStatus = (id: string) =>
  useExecutionStatusStore.getState().executionStatusByConversation[id];
/**
 * Gives the first line of each text. Text that is still streaming ends in "…", so a half "Good"
 * shows as "Good…", which tells it from a finished message.
 */
const shownTexts = () =>
  [...useEventStore.getState().uiEvents].flatMap((event) => {
    if (event.kind === "StreamingDeltaEvent") return [`${event.content ?? ""}…`];
    if (event.kind !== "MessageEvent") return [];
    return event.llm_message.content.map((part) =>
      part.type === "text" ? part.text.split("\n")[0] : "",
    );
  });

test("goes on by itself after the server was killed in the middle of an answer", async () => {
  const server = await openMortalServer();
  const conversation = await startTestConversation(await registerTestBackend(server.backend));
  const page = openTestPage(conversation, { haste: 100 });
  await eventually(() => expect(page.connection?.isHistoryReady).toBe(true));

  expect(await page.say("Good morning")).toEqual({ queued: false });
  await eventually(() => expect(getStatus(conversation.id)).toBe("finished"));
  expect(shownTexts()).toEqual(["Good morning", "You said: Good morning"]);

  // Fifty sentences, to make the answer last long enough for the kill to fall into it.
  await page.say(`say slowly: ${"One word after the other. ".repeat(50)}`);
  await eventually(() => expect(shownTexts().at(-1)).toMatch(/^One word.*…$/));
  await server.kill();
  await eventually(() => expect(page.connection?.recoveryState).toBe("retryable"));
  // The greeting, its answer and the slow request. The half answer is gone, because a lost
  // connection clears unfinished text.
  expect(shownTexts()).toHaveLength(3);

  await server.start();
  await eventually(() =>
    expect(page.connection).toMatchObject({ isHistoryReady: true, recoveryState: "idle" }),
  );
  await page.say("Still there?");
  await eventually(() => expect(shownTexts().at(-1)).toBe("You said: Still there?"));
  // Transient events have no `seq` and drop out here. The others must count up without a gap or a
  // repeat: if the first is 4, three of them have to be 4, 5 and 6.
  const seqs = [...useEventStore.getState().events].flatMap(({ seq }) => seq ?? []);
  expect(seqs).toEqual(seqs.map((_, index) => index + (seqs[0] ?? 0)));
}, 60_000);

test("starts a child conversation that was asked for while no page was open, once", async () => {
  const { backend } = await openTestAgentServer();
  const parent = await startTestConversation(await registerTestBackend(backend));
  const client = new ConversationClient({ host: backend.host, apiKey: API_KEY });
  const launch = { target: "local", task: "Hello" };
  // More than the page loads at first.
  const thoughts = Array.from({ length: 30 }, (_, place) => `call: think {"thought":"${place}"}`);
  const text = [`call: launch_child_conversation ${JSON.stringify(launch)}`, ...thoughts].join(
    "\n",
  );
  // Sent by the client before any page is open, so that no stream hears the launch when it
  // happens.
  await client.sendEvent(
    parent.id,
    { role: "user", content: [{ type: "text", text }] },
    { run: true },
  );
  await eventually(async () => {
    expect((await client.getConversation(parent.id)).execution_status).toBe("finished");
  });

  const getReports = () => shownTexts().filter((line) => line?.startsWith("[child-conversation] "));
  // The first visit has to make up for the missed launch. The second has to see from the server's
  // events that this is done.
  for (const _visit of ["first", "second"]) {
    // As in another browser.
    localStorage.clear();
    useEventStore.getState().clearEventsForConversation(null);
    const page = openTestPage(parent);
    await eventually(() => expect(page.connection?.isHistoryReady).toBe(true));
    await eventually(() => expect(getReports()).toHaveLength(1));
    // Within it another start would be reported.
    await new Promise((resolve) => setTimeout(resolve, 500));
    expect(getReports()).toHaveLength(1);
    page.close();
  }
  // Counts the children that the server knows, as a second one might have been started without a
  // report.
  const { sub_conversation_ids } = await client.getConversation(parent.id);
  expect(sub_conversation_ids).toHaveLength(1);
}, 30_000);

test("shows the planning conversation with its past, but no old error as one of today", async () => {
  const { backend } = await openTestAgentServer();
  const agentProfileId = await registerTestBackend(backend);
  const main = await startTestConversation(agentProfileId);
  const planner = await startTestConversation(agentProfileId);
  const content = [{ type: "text" as const, text: "fail: last week" }];
  const client = new ConversationClient({ host: backend.host, apiKey: API_KEY });
  // The run has to fail before the page opens. Otherwise its error would be a new one, which may
  // be shown.
  await client.sendEvent(planner.id, { role: "user", content }, { run: true });
  await eventually(async () => {
    expect((await client.getConversation(planner.id)).execution_status).toBe("error");
  });

  const page = openTestPage(main, { planners: [planner] });
  await eventually(() =>
    expect(page.connection).toMatchObject({
      connectionState: "OPEN",
      isHistoryReady: true,
      isLoadingHistory: false,
    }),
  );
  const planned = [...useEventStore.getState().events].filter(
    ({ isFromPlanningAgent }) => isFromPlanningAgent,
  );
  // The old error belongs to the history and the status, but must not come up as a message.
  expect(planned.map(({ kind }) => kind)).toContain("ConversationErrorEvent");
  expect(getStatus(planner.id)).toBe("error");
  expect(useErrorMessageStore.getState().errorMessage).toBeNull();
});
