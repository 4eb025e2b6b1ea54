/*
 * Starts a real agent server for a test and returns clients and helpers that talk to it over HTTP
 * and WebSocket. Unless told otherwise, it gets a fresh folder and is set to rehearse before the
 * caller has it. Cleaning up is tied to the running test, so this must be called from within one.
 * `watch` collects a conversation's frames as they arrive, and its helpers look through that
 * growing list.
 */
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import {
  ConversationClient,
  type DurableFrame,
  ProfilesClient,
  type StartConversationRequest,
  type StreamFrame,
} from "@velquin/agent-server-client";
import { expect, onTestFinished, vi } from "vitest";
import WebSocket from "ws";
import { chooseRehearsal } from "./choose-rehearsal.ts";
import { startConversation } from "./start-conversation.ts";
import { startServer } from "./start-server.ts";

type Extras = { headers?: Record<string, string>; body?: string };

const KEY = "the key";
/**
 * Only errors are shown, to keep the output of the tests readable.
 */
const log = { info: () => {}, warn: () => {}, error: console.error };

/** Waits until nothing is thrown any more, also on a machine that is busy with other tests. */
export const eventually = <Result>(check: () => Result | Promise<Result>) => vi.waitFor(check);

type ServerOptions = {
  /**
   * A given folder is used as it is, without choosing the rehearsal again, but it is deleted after
   * the test like a new one.
   */
  directory?: string;
  control?: boolean;
  /**
   * If false, the server is set up without the key, though the clients here still send it.
   */
  hasKey?: boolean;
  /** Else its agents rehearse. */
  isNew?: boolean;
};

/** A server on a free port, with a folder of its own, that ends with the test. */
export async function openTestServer(options: ServerOptions = {}) {
  const directory = options.directory ?? (await mkdtemp(join(tmpdir(), "server-")));
  const { address: host, close } = await startServer({
    host: "127.0.0.1",
    port: 0,
    log,
    environment: {
      HOME: directory,
      VQ_SESSION_API_KEYS_0: options.hasKey === false ? "" : KEY,
      VQ_SECRET_KEY: "secret",
      EXTENSIONS_PATH: join(directory, "extensions"),
      ...(options.control && { VQ_STAND_IN_CONTROL: "1" }),
    },
  });
  // The server closes first, so that it no longer uses the folder while it is deleted.
  onTestFinished(async () => {
    await close();
    await rm(directory, { recursive: true, force: true, maxRetries: 5 });
  });

  if (!options.isNew && !options.directory) await chooseRehearsal({ host, apiKey: KEY });

  const client = new ConversationClient({ host, apiKey: KEY });
  // Headers of the caller come last and can replace the key.
  const ask = (method: string, path: string, { headers, body }: Extras = {}) =>
    fetch(host + path, { method, headers: { "X-Session-API-Key": KEY, ...headers }, body });

  return {
    host,
    directory,
    client,
    profiles: new ProfilesClient({ host, apiKey: KEY }),
    ask,
    start: (request: Partial<StartConversationRequest> = {}) =>
      startConversation({ host, apiKey: KEY }, { max_iterations: 50, ...request }),
    say: (id: string, text: string) =>
      client.sendEvent(id, { role: "user", content: [{ type: "text", text }] }, { run: true }),
    /** Follows a conversation; `key` null sends none. */
    async watch(id: string, { afterSeq = -1, key = KEY as string | null, headers = {} } = {}) {
      // Only the first "http" is replaced, which also turns "https" into "wss".
      const address = `${host.replace("http", "ws")}/sockets/session/${id}?after_seq=${afterSeq}`;
      const socket = new WebSocket(address, { headers });
      onTestFinished(() => socket.terminate());
      const frames: StreamFrame[] = [];
      // Listens before the socket is open, so that no early frame is lost.
      socket.on("message", (data) => frames.push(JSON.parse(String(data as Buffer))));
      const closed = new Promise<number>((resolve) => socket.on("close", resolve));
      // Rejects if the connection fails, so `watch` then throws instead of returning a dead
      // socket.
      await once(socket, "open");
      if (key !== null) socket.send(JSON.stringify({ type: "auth", session_api_key: key }));
      /** The stored events among them, with their numbers. */
      const durable = () =>
        frames.filter((frame): frame is DurableFrame => frame.type === "durable");
      // Looks at all stored events so far, not just the latest: a status that was reached earlier
      // passes at once, even if another has followed.
      const reaches = (status: string) =>
        eventually(() => {
          const states = durable().map(({ event }) => "value" in event && event.value);
          expect(states).toContain(status);
        });
      return { socket, frames, closed, durable, reaches };
    },
  };
}
