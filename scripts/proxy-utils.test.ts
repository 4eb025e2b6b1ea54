/*
 * Runs the proxy handlers between real clients and real upstream servers on the loopback address,
 * and checks what passes through and what the counters say afterwards. Most tests start an
 * upstream with serve, hand its address to startProxy and then talk to the address that this
 * returns. The metrics are the handlers' own live object, and the active counts fall only once a
 * forwarding promise has settled, so tests poll them with vi.waitFor after a connection ends. The
 * tests of the diagnostics signal and of readRequestBody need no proxy.
 */
import { once } from "node:events";
import { createServer, get, type IncomingMessage, request, type RequestListener } from "node:http";
import { connect, type Socket } from "node:net";
import { Readable } from "node:stream";
import { text } from "node:stream/consumers";
import { setTimeout as wait } from "node:timers/promises";
import { gzipSync } from "node:zlib";
import { expect, test, vi } from "vitest";
import { WebSocket, WebSocketServer } from "ws";
import { addressForTest } from "./address-for-test.ts";
import { readRequestBody } from "./http-body.ts";
import { createProxyHandlers, type ProxyOptions, rewriteJsonResponse } from "./proxy-utils.ts";
import type { AnswerWriter } from "./reverse-proxy.ts";

const MEGABYTE = 1024 * 1024;

function serve(
  listener: (...exchange: Parameters<RequestListener>) => void | Promise<void>,
): Promise<string> {
  // The promise of an async listener is dropped here, so whatever can fail in a listener has to be
  // caught there.
  const server = createServer((incoming, response) => void listener(incoming, response));
  return addressForTest(server.listen(0, "127.0.0.1"));
}

async function startProxy(target: string, options: ProxyOptions = {}, onResponse?: AnswerWriter) {
  const { proxyHttp, proxyWebSocket, metrics } = createProxyHandlers(options);
  const server = createServer((incoming, response) =>
    proxyHttp(incoming, response, target, { onResponse }),
  );
  server.on("upgrade", (incoming, socket, head) => proxyWebSocket(incoming, socket, head, target));
  return { address: await addressForTest(server.listen(0, "127.0.0.1")), metrics };
}

/**
 * Has to be called before the response can arrive, in the same turn that makes the request. An
 * error that comes first rejects the promise, so a failed connection doesn't leave the test
 * hanging.
 */
async function answerOf(outgoing: ReturnType<typeof request>): Promise<IncomingMessage> {
  const [answer] = await once(outgoing, "response");
  return answer;
}

/** Sends 200 MB and counts them. */
function bigBody(): { body: Readable; sent: () => number } {
  const piece = Buffer.alloc(64 * 1024, "x");
  let sent = 0;
  function* pieces() {
    // The count grows only when the consumer asks for the next piece, so it shows how far the
    // reader has let the sender get. 200 MB are exactly 3200 pieces of 64 KB, hence the total is
    // met without a rest.
    for (; sent < 200 * MEGABYTE; sent += piece.length) yield piece;
  }
  return { body: Readable.from(pieces(), { objectMode: false }), sent: () => sent };
}

async function countBytes(stream: Readable): Promise<number> {
  let size = 0;
  for await (const piece of stream) size += piece.length;
  return size;
}

test("a slow reader slows the sender, in both directions", async () => {
  const download = bigBody();
  let startReading = () => {};
  const mayRead = new Promise<void>((resolve) => (startReading = resolve));
  const upstream = await serve(async (incoming, response) => {
    if (incoming.method === "GET") {
      download.body.pipe(response);
      return;
    }
    // Leaves the upload unread until the test calls startReading.
    await mayRead;
    response.end(String(await countBytes(incoming)));
  });
  const { address } = await startProxy(upstream);

  // The body of this answer isn't read until countBytes below, so the download can run only as far
  // as the buffers on its way have room.
  const answer = await answerOf(get(address));
  const upload = bigBody();
  const outgoing = request(address, { method: "POST" });
  upload.body.pipe(outgoing);
  // Time enough for a proxy that held everything in memory to take in far more than the 30 MB
  // allowed below.
  await wait(500);
  // What the system's own socket buffers take.
  expect(download.sent()).toBeLessThan(30 * MEGABYTE);
  expect(upload.sent()).toBeLessThan(30 * MEGABYTE);

  startReading();
  expect(await countBytes(answer)).toBe(200 * MEGABYTE);
  expect(await text(await answerOf(outgoing))).toBe(String(200 * MEGABYTE));
});

test("carries WebSockets, and the end of either side to the other", async () => {
  const server = createServer();
  const address = await addressForTest(server.listen(0, "127.0.0.1"));
  const sockets = new WebSocketServer({
    server,
    verifyClient: ({ req }, decide) => decide(req.url !== "/refused", 401, "no key"),
  });
  const { address: proxy, metrics } = await startProxy(address);
  const open = async () => {
    // Both sides are awaited from before the client exists, so neither event can be missed.
    const connected = once(sockets, "connection");
    const client = new WebSocket(proxy.replace("http", "ws"));
    // At once, so that the first message may arrive together with the handshake.
    const greeting = once(client, "message");
    const [upstream] = (await connected) as [WebSocket];
    upstream.send("hello");
    expect(String((await greeting)[0])).toBe("hello");
    return { client, upstream };
  };

  const one = await open();
  // Far more than one read from a socket yields, so the frame crosses the proxy in many pieces and
  // has to come out whole and in order.
  const frame = Buffer.alloc(5 * MEGABYTE, "y");
  one.client.send(frame);
  const [received] = (await once(one.upstream, "message")) as [Buffer];
  expect(received.equals(frame)).toBe(true);

  // terminate drops the connection without a closing handshake, so the other side can learn of it
  // only if the proxy ends its second connection too.
  one.client.terminate();
  await once(one.upstream, "close");
  const other = await open();
  other.upstream.terminate();
  await once(other.client, "close");
  const orderly = await open();
  // An orderly end travels as a close frame. Had the proxy merely cut the connection, the client
  // would report code 1006 and no reason.
  orderly.upstream.close(4001, "done");
  const [code, reason] = await once(orderly.client, "close");
  expect([code, String(reason)]).toEqual([4001, "done"]);

  // The upstream declines the handshake with a plain HTTP answer, whose status and body must reach
  // the client instead of a bare disconnect.
  const refused = new WebSocket(`${proxy.replace("http", "ws")}/refused`);
  const [, refusal] = (await once(refused, "unexpected-response")) as [unknown, IncomingMessage];
  expect([refusal.statusCode, await text(refusal)]).toEqual([401, "no key"]);
  await vi.waitFor(() => expect(metrics).toMatchObject({ activeWebSockets: 0, totalErrors: 0 }));
});

test("passes a stream on as it comes, and the end of either side to the other", async () => {
  const streams: { response: { destroy(): void }; closed: Promise<unknown> }[] = [];
  const upstream = await serve((_incoming, response) => {
    // The close is awaited from the moment the request arrives, as it may come before the test
    // looks. The response is never ended here, so only one of the two sides can end the stream.
    streams.push({ response, closed: once(response, "close") });
    response.write("data: first\n\n");
  });
  const { address, metrics } = await startProxy(upstream);
  const open = async () => {
    const answer = await answerOf(get(address));
    expect(String((await once(answer, "data"))[0])).toBe("data: first\n\n");
    return answer;
  };

  (await open()).destroy();
  await streams[0]?.closed;
  await vi.waitFor(() => expect(metrics).toMatchObject({ activeHttpRequests: 0, totalErrors: 0 }));

  const answer = await open();
  // The head has long been sent, so a 502 is no longer possible: writeProxyError destroys the
  // response, and the client sees a reset. Unlike the client's leaving above, this counts as an
  // error.
  streams[1]?.response.destroy();
  expect((await once(answer, "error"))[0]).toMatchObject({ code: "ECONNRESET" });
  await vi.waitFor(() => expect(metrics).toMatchObject({ activeHttpRequests: 0, totalErrors: 1 }));
});

test("delivers an answer that came before the upload was through", async () => {
  const upstream = await serve((_incoming, response) => {
    response.writeHead(413, { Connection: "close" }).end("too large");
  });
  const { address } = await startProxy(upstream);
  const outgoing = request(address, { method: "POST" });
  // The upstream closes without reading the 200 MB, so the upload may fail midway. An error event
  // without a listener would be thrown and fail the run.
  bigBody().body.pipe(outgoing.on("error", () => {}));
  const answer = await answerOf(outgoing);
  expect([answer.statusCode, await text(answer)]).toEqual([413, "too large"]);
});

test("repeats a request, once, whose kept connection was dropped at that moment", async () => {
  const used = new WeakSet<Socket>();
  const upstream = await serve(({ socket, url }, response) => {
    // Drops a connection at its second request. Round 0 is answered on a new one; in round 1 the
    // proxy finds its kept connection dropped, repeats the request on another and still gets
    // "fine". For /broken the repeat is dropped as well, which must end in a 502 and not in
    // further attempts.
    if (used.has(socket) || url === "/broken") socket.destroy();
    else response.end("fine");
    used.add(socket);
  });
  const { address, metrics } = await startProxy(upstream);
  for (let round = 0; round < 3; round += 1) {
    expect(await (await fetch(address)).text()).toBe("fine");
  }
  expect(metrics.totalErrors).toBe(0);
  expect((await fetch(`${address}/broken`)).status).toBe(502);
});

test("gives up on a silent upstream with an answer", async () => {
  const upstream = await serve(() => {});
  const { address } = await startProxy(upstream, {
    proxyTimeout: 50,
    errorBody: (message) => ({
      contentType: "application/json",
      body: JSON.stringify({ message }),
    }),
  });
  const response = await fetch(address);
  expect(response.status).toBe(502);
  // The text is undici's own, and reaches the client through failureOf and the errorBody given
  // above.
  expect(await response.json()).toEqual({ message: "Headers Timeout Error" });

  // A failed upgrade gets no 502: proxyWebSocket destroys the socket, which the client sees as a
  // reset.
  const [error] = await once(new WebSocket(address.replace("http", "ws")), "error");
  expect(error).toMatchObject({ code: "ECONNRESET" });
});

test("survives clients and upstreams that go at any moment", async () => {
  const rest = () => wait(Math.random() * 8);
  const upstream = await serve(async (incoming, response) => {
    if (incoming.url === "/calm") {
      response.end("calm");
      return;
    }
    // Comes within 8 ms, while the five pieces may take up to 40, so the connection mostly breaks
    // in the middle of an answer.
    void rest().then(() => incoming.socket.destroy());
    response.on("error", () => {});
    for (let round = 0; round < 5; round += 1) {
      await rest();
      response.write(Buffer.alloc(100_000));
    }
    response.end();
  });
  const { address, metrics } = await startProxy(upstream);
  const { port } = new URL(address);
  // Two requests at once on one connection, an upload that stops after 3 of 1000000 bytes, and an
  // upgrade.
  const heads = [
    "GET / HTTP/1.1\r\nHost: x\r\n\r\n".repeat(2),
    "POST / HTTP/1.1\r\nHost: x\r\nContent-Length: 1000000\r\n\r\nabc",
    "GET / HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n",
  ];
  const visit = async (index: number) => {
    const socket = connect(Number(port), "127.0.0.1");
    socket.on("error", () => {}).resume();
    socket.write(heads[index % heads.length] ?? "");
    await rest();
    // Three heads and two ways to leave make six combinations, so 300 visits try each 50 times:
    // visit 0 ends the first head in order, visit 3 resets it.
    if (index % 2) socket.resetAndDestroy();
    else socket.end();
    await once(socket, "close");
  };
  await Promise.all(Array.from({ length: 300 }, (_, index) => visit(index)));
  await vi.waitFor(() =>
    expect(metrics).toMatchObject({ activeHttpRequests: 0, activeWebSockets: 0 }),
  );
  // One proper exchange shows that the proxy still serves after all this.
  expect(await (await fetch(`${address}/calm`)).text()).toBe("calm");
});

test("outlives a diagnostics signal that comes after its end", async () => {
  const removeDiagnostics = createProxyHandlers().installDiagnostics("SIGUSR2");
  removeDiagnostics();
  // By now dumpMetrics is removed, and only the listener that ignoreSignal left behind keeps the
  // signal from ending the process. It is delivered asynchronously, hence the wait.
  process.kill(process.pid, "SIGUSR2");
  expect(await wait(50, "still here")).toBe("still here");
});

test("rewrites JSON answers up to a limit and passes everything else untouched", async () => {
  const json = "application/json; charset=utf-8";
  // With a limit of 11, /exact has 11 bytes and is rewritten, while /larger has 12 and passes as
  // it is. /broken can't be parsed and /text isn't declared as JSON. The /gzip body isn't touched
  // either; fetch unpacks it, so "{}" arrives.
  const answers: Record<
    string,
    { headers: Record<string, string>; body: Buffer; expected: string }
  > = {
    "/exact": { headers: {}, body: Buffer.from('{"a":10000}'), expected: '{"b":1}' },
    "/larger": { headers: {}, body: Buffer.from('{"a":100000}'), expected: '{"a":100000}' },
    "/broken": { headers: {}, body: Buffer.from('{"a":'), expected: '{"a":' },
    "/text": { headers: { "Content-Type": "text/plain" }, body: Buffer.from("{}"), expected: "{}" },
    "/gzip": { headers: { "Content-Encoding": "gzip" }, body: gzipSync("{}"), expected: "{}" },
  };
  const upstream = await serve(({ url = "" }, response) => {
    // The entry's own headers come last, so /text replaces the JSON type.
    response.writeHead(200, { "Content-Type": json, ...answers[url]?.headers });
    response.end(answers[url]?.body);
  });
  const rewrite = rewriteJsonResponse(() => ({ b: 1 }), { limit: 11 });
  const { address } = await startProxy(upstream, {}, rewrite);
  for (const [path, { expected }] of Object.entries(answers)) {
    expect([path, await (await fetch(address + path)).text()]).toEqual([path, expected]);
  }
});

test("reads a body up to a limit", async () => {
  const outcomes: string[] = [];
  const address = await serve(async (incoming, response) => {
    const body = await readRequestBody(incoming, 10).catch((error: Error) => error.message);
    outcomes.push(String(body));
    response.end();
  });
  await fetch(address, { method: "POST", body: "0123456789" });
  // One byte above the limit. The fetch itself may fail or not; what counts is the outcome noted
  // by the server.
  await fetch(address, { method: "POST", body: "0123456789+" }).catch(() => {});
  // Announces 9 bytes, within the limit, but sends only 3 before it goes. The wait lets them reach
  // the server, so that the abort meets a read under way.
  const outgoing = request(address, { method: "POST", headers: { "Content-Length": 9 } });
  outgoing.on("error", () => {}).write("012");
  await wait(50);
  outgoing.destroy();
  await vi.waitFor(() =>
    expect(outcomes).toEqual(["0123456789", "request body too large", "request aborted"]),
  );
});
