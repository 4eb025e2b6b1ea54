/*
 * Runs as a child process that starts and stops servers on request over HTTP. A POST opens the
 * kind its path names, with the JSON body as options, and is answered with the new server's
 * address. A DELETE with that address as its body closes it again, so the address is the key that
 * links both requests through `opened`. Once the process listens, it sends its own address to its
 * parent.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { createServer, type IncomingMessage } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { json } from "node:stream/consumers";
import { startServer } from "../../../platform/agent-server/src/start-server.ts";
import { startCloud } from "../../../platform/cloud/src/start-cloud.ts";

const log = { info() {}, warn() {}, error: console.error };

async function openAgentServer({ apiKey }: { apiKey: string }) {
  // Each agent server gets a home of its own, so tests share no files through it.
  const home = await mkdtemp(join(tmpdir(), "agent-server-"));
  const server = await startServer({
    host: "127.0.0.1",
    port: 0,
    environment: {
      HOME: home,
      VQ_SECRET_KEY: "secret",
      VQ_SESSION_API_KEYS_0: apiKey,
      VQ_STAND_IN_CONTROL: "1",
    },
    log,
  });
  const close = async () => {
    await server.close();
    await rm(home, { recursive: true, force: true, maxRetries: 5 });
  };
  return { address: server.address, close };
}

const openCloud = (runtime: { host: string; apiKey: string }) =>
  startCloud({
    port: 0,
    publicUrl: "https://cloud.example",
    keys: new Map([
      ["personal", "org-1"],
      ["legacy", null],
    ]),
    runtime,
    webUrl: null,
    isControlled: true,
    log,
  });

type Opened = { address: string; close: () => Promise<void> };
const opened = new Map<string, Opened>();

async function open(path: string | undefined, wanted: unknown): Promise<string> {
  const server: Opened =
    path === "/cloud"
      ? await openCloud(wanted as Parameters<typeof openCloud>[0])
      : await openAgentServer(wanted as Parameters<typeof openAgentServer>[0]);
  opened.set(server.address, server);
  return server.address;
}

async function close(address: string): Promise<void> {
  const server = opened.get(address);
  // Forgets the server before closing it: a test that called `close` itself sends a second DELETE
  // when it ends, which finds nothing and still succeeds.
  opened.delete(address);
  await server?.close();
}

async function answer(request: IncomingMessage): Promise<string | void> {
  const body = await json(request);
  return request.method === "DELETE" ? close(body as string) : open(request.url, body);
}

const door = createServer((request, response) => {
  answer(request).then(
    (text) => response.end(text),
    (error: unknown) => response.writeHead(500).end(String(error)),
  );
});
// Port 0 lets the system pick a free one, so the address is known only once listening has begun.
door.listen(0, "127.0.0.1", () => {
  process.send?.(`http://127.0.0.1:${(door.address() as AddressInfo).port}`);
});
// The channel also closes when the parent crashes, and this process must not outlive it.
process.on("disconnect", () => process.exit());
