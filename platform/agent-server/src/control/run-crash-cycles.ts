import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { ConversationClient, type StreamFrame } from "@velquin/agent-server-client";
import WebSocket from "ws";
import { seededRandom } from "../../../server-kit/src/control/seeded-random.ts";
import { chooseRehearsal } from "../choose-rehearsal.ts";
import { startConversation } from "../start-conversation.ts";
import { openExtensionChanges } from "./change-extensions.ts";
import { openProjectChanges } from "./change-projects.ts";
import { startProcess } from "./start-process.ts";

const LONGEST_LIFE_MS = 1000;

type Server = Awaited<ReturnType<typeof startProcess>>;
/** `received` has the events that a client has seen, as texts by their numbers. */
type Followed = { id: string; received: Map<number, string> };

/**
 * Kills a server again and again while it writes events, and starts it anew. Throws when an event
 * that a client had received is lost, changed or there twice, or when a number is missing; also when a
 * project is no longer as it was confirmed, or an installed extension is not whole.
 */
export async function runCrashCycles(cycles: number, seed: number) {
  const directory = await mkdtemp(join(tmpdir(), "crash-cycles-"));
  const random = seededRandom(seed);
  const conversations: Followed[] = [];
  const projects = openProjectChanges();
  const extensions = openExtensionChanges(directory);
  let server: Server | undefined;
  let received = 0;
  try {
    for (let cycle = 0; cycle < cycles; cycle += 1) {
      server = await startProcess(directory);
      if (cycle === 0) await chooseRehearsal(server.access);
      const { access } = server;
      let current = conversations.at(-1);
      if (current) await checkHistory(server, current);
      if (!current || random() < 0.1) {
        const { id } = await startConversation(access, { stuck_detection: false });
        current = { id, received: new Map() };
        conversations.push(current);
      }
      const before = current.received.size;
      await projects.check(access);
      await extensions.check(access);
      const work: Promise<unknown>[] = [
        follow(server, current),
        writeEvents(server, current.id),
        extensions.change(access),
      ];
      await new Promise<void>((resolve) => work.push(projects.change(access, resolve)));
      await sleep(random() * LONGEST_LIFE_MS);
      await server.kill();
      await Promise.all(work);
      received += current.received.size - before;
    }
    server = await startProcess(directory);
    let stored = 0;
    for (const conversation of conversations) stored += await checkHistory(server, conversation);
    const figures = await projects.check(server.access, { all: true });
    const versions = await extensions.check(server.access);
    return {
      cycles,
      conversations: conversations.length,
      ...figures,
      versions,
      received,
      stored,
    };
  } finally {
    await server?.kill();
    await rm(directory, { recursive: true, force: true, maxRetries: 5 });
  }
}

/** Has the agent work until the server is gone. */
async function writeEvents({ access }: Server, id: string): Promise<void> {
  const client = new ConversationClient(access);
  const content = [{ type: "text" as const, text: "run: seq 100" }];
  try {
    for (;;) await client.sendEvent(id, { role: "user", content }, { run: true });
  } catch {
    // Killed, as it should be.
  }
}

async function checkHistory(server: Server, conversation: Followed): Promise<number> {
  const { id, received } = conversation;
  const count = await follow(server, conversation, { onlyHistory: true });
  if (received.size > count) {
    throw new Error(`${received.size - count} events of ${id} that a client had are lost.`);
  }
  const ids = new Set([...received.values()].map((event) => JSON.parse(event).id));
  if (ids.size < count) throw new Error(`${count - ids.size} events of ${id} are there twice.`);
  return count;
}

/** Receives events until the server is gone, or only those that are there. Gives the next number. */
function follow(
  { access }: Server,
  { id, received }: Followed,
  { onlyHistory = false } = {},
): Promise<number> {
  let next = onlyHistory ? 0 : received.size;
  const address = `${access.host.replace("http", "ws")}/sockets/session/${id}?after_seq=${next - 1}`;
  const socket = new WebSocket(address);
  const take = (frame: StreamFrame) => {
    // The state comes right after the history.
    if (frame.type === "transient" && onlyHistory) socket.close();
    if (frame.type !== "durable") return;
    const { seq, event } = frame;
    if (seq !== next) throw new Error(`Event ${next} of ${id} is missing: ${seq} came instead.`);
    const text = JSON.stringify(event);
    if ((received.get(seq) ?? text) !== text) throw new Error(`Event ${seq} of ${id} has changed.`);
    received.set(seq, text);
    next += 1;
  };
  return new Promise((resolve, reject) => {
    socket.on("open", () => {
      socket.send(JSON.stringify({ type: "auth", session_api_key: access.apiKey }));
    });
    socket.on("message", (data) => {
      try {
        take(JSON.parse(String(data as Buffer)));
      } catch (error) {
        reject(error);
      }
    });
    socket.on("error", () => {});
    socket.on("close", () => resolve(next));
  });
}
