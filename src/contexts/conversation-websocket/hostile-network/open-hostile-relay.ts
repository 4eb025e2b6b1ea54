import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { text } from "node:stream/consumers";
import { setTimeout as sleep } from "node:timers/promises";
import WebSocket, { WebSocketServer } from "ws";
import { createSeededDice, type Place } from "./seeded-dice.ts";

const FRAME_HARMS = ["drop", "delay", "reorder", "duplicate", "half-open", "close"] as const;
/** What a page sends is lost only together with its connection. */
const SENT_FRAME_HARMS = ["delay", "half-open", "close"] as const;
const REQUEST_HARMS = ["drop", "delay", "lose answer", "fail"] as const;

const HIGHEST_RATE = 0.3;
const LONGEST_DELAY_MS = 100;
/** So long a frame waits for others to overtake it. */
const REORDER_MS = 30;
/** As many as a conversation has: from seed to seed the connection ends one frame later. */
const CONVERSATION_FRAMES = 200;

/**
 * Stands between a page and an agent server, and does to their frames and requests what networks do.
 * The seed and its place on its connection tell what each of them suffers.
 */
export async function openHostileRelay(host: string) {
  let roll = createSeededDice(0);
  let harmRate = 0;
  let lastFrame = Infinity;
  const counts = { connection: 0, request: 0, received: 0 };
  const harms = new Map<string, number>();
  const forwarded: string[] = [];

  function choose<Harm extends string>(known: readonly Harm[], ...place: Place): Harm | null {
    if (roll("whether", ...place) >= harmRate) return null;
    const usual = known.filter((harm) => roll("usual", harm) < 0.5);
    return usual[Math.floor(roll("which", ...place) * usual.length)] ?? null;
  }
  const note = <Harm extends string | null>(harm: Harm): Harm => {
    if (harm) harms.set(harm, (harms.get(harm) ?? 0) + 1);
    return harm;
  };
  const delay = (...place: Place) => sleep(roll("how long", ...place) * LONGEST_DELAY_MS);

  async function forward(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const place = ["request", counts.request++];
    const { method = "GET", url = "/" } = request;
    const harm = note(choose(REQUEST_HARMS, ...place));
    const body = await text(request);
    if (harm === "delay") await delay(...place);
    if (harm === "drop") return void response.destroy();
    if (harm === "fail") return void response.writeHead(502).end("Bad gateway");
    forwarded.push(`${method} ${url} ${body}`);
    const headers = new Headers(request.headers as Record<string, string>);
    // These belong to the connection with the page.
    for (const name of ["Host", "Connection", "Content-Length"]) headers.delete(name);
    const answer = await fetch(host + url, { method, headers, body: body || undefined });
    const content = await answer.text();
    if (harm === "lose answer") return void response.destroy();
    const type = answer.headers.get("Content-Type") ?? "";
    response.writeHead(answer.status, { "Content-Type": type }).end(content);
  }

  function chooseForFrame(side: "sent" | "received", ...place: Place) {
    if (side === "sent") return choose(SENT_FRAME_HARMS, side, ...place);
    counts.received += 1;
    return counts.received === lastFrame ? "close" : choose(FRAME_HARMS, side, ...place);
  }

  function connect(page: WebSocket, address: string): void {
    const connection = counts.connection++;
    const server = new WebSocket(host.replace("http", "ws") + address);
    const isOpen = once(server, "open");
    let isDead = false;
    const end = () => {
      page.terminate();
      server.terminate();
    };

    /** Frames go on in their order, but for those that are harmed. */
    function carry(from: WebSocket, to: WebSocket, side: "sent" | "received"): void {
      let line: Promise<unknown> = isOpen;
      let frames = 0;
      from.on("message", (data) => {
        const place = [connection, frames++];
        const harm = note(chooseForFrame(side, ...place));
        const pass = () => {
          if (!isDead && to.readyState === WebSocket.OPEN) to.send(String(data as Buffer));
        };
        line = line
          .then(async () => {
            if (harm === "drop") return;
            if (harm === "reorder") return void setTimeout(pass, REORDER_MS);
            if (harm === "delay") await delay(...place);
            if (harm === "half-open") isDead = true;
            if (harm === "close") end();
            pass();
            if (harm === "duplicate") pass();
          })
          .catch(end);
      });
      from.on("error", end);
      from.on("close", () => {
        // The page is not told of the end of a connection that is dead.
        if (!isDead || from === page) line.then(end, end);
      });
    }
    carry(page, server, "sent");
    carry(server, page, "received");
  }

  const relay = createServer((request, response) => {
    forward(request, response).catch(() => response.destroy());
  });
  const sockets = new WebSocketServer({ server: relay });
  sockets.on("connection", (page, { url = "" }) => connect(page, url));
  relay.listen(0, "127.0.0.1");
  await once(relay, "listening");

  return {
    host: `http://127.0.0.1:${(relay.address() as AddressInfo).port}`,
    /** How often each harm was done. */
    harms,
    /** The requests that have reached the server since the harm began, with their contents. */
    forwarded,
    /** Harms what comes from now on. */
    harm(seed: number): void {
      roll = createSeededDice(seed);
      forwarded.length = 0;
      Object.assign(counts, { connection: 0, request: 0, received: 0 });
      harmRate = roll("rate") * HIGHEST_RATE;
      lastFrame = 1 + (seed % CONVERSATION_FRAMES);
    },
    /** A connection that is dead remains so. */
    heal(): void {
      harmRate = 0;
      lastFrame = Infinity;
    },
    close(): void {
      for (const socket of sockets.clients) socket.terminate();
      relay.closeAllConnections();
      relay.close();
    },
  };
}
