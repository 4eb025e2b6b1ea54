/*
 * Runs the tunnel against a local provider and checks what a client of the local port gets: its
 * bytes in order and at its own pace, the whole answer after a half-close, and an end when the
 * network falls silent. Bytes travel from a local connection through the tunnel and the provider
 * to the serve callback, and back the same way.
 */
import { createHash } from "node:crypto";
import { once } from "node:events";
import { type AddressInfo, connect, createServer, type Socket } from "node:net";
import { Readable } from "node:stream";
import { text } from "node:stream/consumers";
import { setTimeout as pause } from "node:timers/promises";
import { expect, onTestFinished, test, vi } from "vitest";
import { getToken, openSessionForTest } from "./open-session-for-test.ts";
import { startPortForwardTunnel } from "./start-port-forward-tunnel.ts";

/**
 * Derived from the function, because its module doesn't export the type.
 */
type Options = Partial<Parameters<typeof startPortForwardTunnel>[0]>;

async function openTunnel(serve: (connection: Socket) => void, options: Options = {}) {
  const session = await openSessionForTest(serve);
  const log = vi.fn<(message: string) => void>();
  const tunnel = await startPortForwardTunnel({
    ...session,
    remotePort: 8000,
    getAccessToken: getToken,
    log,
    ...options,
  });
  onTestFinished(tunnel.stop);
  const open = () => {
    const connection = connect(tunnel.localPort, "127.0.0.1");
    onTestFinished(() => void connection.destroy());
    return connection;
  };
  return { ...session, tunnel, log, open };
}

/**
 * Without the error handler, a socket that is cut while it echoes would throw an uncaught error.
 */
const echo = (connection: Socket) => void connection.pipe(connection).on("error", () => {});

test("carries 100 MB there and back, at the pace of who reads them", async () => {
  const { open } = await openTunnel(echo);
  const connection = open();
  const sent = createHash("sha256");
  // Counts what the stream has taken from the generator, which goes on only when more is wanted.
  // Each piece is filled with its own number, so a lost or swapped one changes the hash.
  let pieces = 0;
  function* manyPieces() {
    for (; pieces < 1600; pieces += 1) {
      const piece = Buffer.alloc(65_536, `piece ${pieces}`);
      sent.update(piece);
      yield piece;
    }
  }
  Readable.from(manyPieces()).pipe(connection);
  let before = -1;
  // Nobody reads the connection yet. The loop ends after 300 ms in which no further piece was
  // taken: the pressure has come back to the sender.
  while (pieces > before) {
    before = pieces;
    await pause(300);
  }
  // The rest is still here: what is under way fills the system's buffers, and no memory.
  expect(pieces).toBeLessThan(1000);

  const received = createHash("sha256");
  let bytes = 0;
  for await (const piece of connection) {
    received.update(piece as Buffer);
    bytes += (piece as Buffer).length;
    // The tunnel doesn't pass the half-close of this side on, so the echo never ends and the loop
    // would wait for more.
    if (bytes === 1600 * 65_536) break;
  }
  expect(received.digest("hex")).toBe(sent.digest("hex"));
});

test("keeps 200 connections apart, and passes each piece on as it comes", async () => {
  const { open } = await openTunnel(echo);
  const talks = Array.from({ length: 200 }, async (_, number) => {
    const connection = open();
    for (const word of ["first", "second", "third"]) {
      // The next word is sent only after the answer to this one, so a piece held back for more
      // bytes would stall the test.
      connection.write(`${word} ${number}`);
      const [answer] = (await once(connection, "data")) as [Buffer];
      expect(answer.toString()).toBe(`${word} ${number}`);
    }
  });
  await Promise.all(talks);
});

test("gives the whole answer to who has sent all and hung up on that side", async () => {
  const { open } = await openTunnel((connection) => {
    connection.once("data", (request) => {
      // By then the client has closed its sending side, and the tunnel must not take that for the
      // end.
      setTimeout(() => connection.end(`You said: ${String(request)}`), 50);
    });
  });
  expect(await text(open().end("hello"))).toBe("You said: hello");
});

test("tells why the provider let no connection through, until one gets through", async () => {
  // The token source is asked for each connection, so one tunnel goes through all the cases as
  // this changes. While it is null, the source rejects.
  let token: string | null = null;
  const { open, tunnel, control, sessionId, log } = await openTunnel(echo, {
    getAccessToken: () => token ?? Promise.reject(new Error("Could not reach the sign-in.")),
  });
  const failure = async () => {
    // The text ends when the tunnel closes its side, and the reason is recorded before that.
    await text(open());
    return tunnel.getLastUpstreamFailure();
  };
  expect(await failure()).toEqual({
    closeCode: null,
    httpStatus: null,
    message: "Could not reach the sign-in.",
  });
  token = "";
  expect(await failure()).toMatchObject({
    httpStatus: 401,
    message: "Not signed in to DigitalOcean.",
  });
  // This refusal comes from the provider's answer to the handshake, whose body becomes the
  // message.
  token = "c".repeat(64);
  expect(await failure()).toMatchObject({
    httpStatus: 403,
    message: "Your team has no access to managed agents.",
  });
  // One line tells of the start and one of the provider's 403. A failure to get a token is
  // recorded but not logged.
  expect(log).toHaveBeenCalledTimes(2);
  token = getToken();
  const close = { code: 4002, reason: "Nothing listens." };
  // The WebSocket opens, which clears the last failure, and is then closed with a code that the
  // tunnel records.
  await control("PATCH", `sessions/${sessionId}`, { close });
  expect(await failure()).toEqual({
    closeCode: 4002,
    httpStatus: null,
    message: "Nothing listens.",
  });
  await control("PATCH", `sessions/${sessionId}`, { close: null });
  const connection = open();
  connection.write("hello");
  // An answer proves that the WebSocket has opened, and that sets the failure back to null.
  await once(connection, "data");
  expect(tunnel.getLastUpstreamFailure()).toBeNull();
});

test("answers no page of another site", async () => {
  const { open } = await openTunnel(echo);
  // The Host is this machine's, so the Origin alone causes the refusal.
  const request = "GET / HTTP/1.1\r\nHost: 127.0.0.1\r\nOrigin: https://site.example\r\n\r\n";
  const connection = open();
  connection.write(request);
  expect(await text(connection)).toMatch(/^HTTP\/1\.1 403 /);
});

test("lets go of a connection that was lost without a word", async () => {
  const session = await openSessionForTest(echo);
  const { port } = new URL(session.apiUrl);
  const ways: [Socket, Socket][] = [];
  // A plain relay between tunnel and provider, whose sockets are kept so that the test can silence
  // them later.
  const network = createServer((there) => {
    const back = connect(Number(port), "127.0.0.1");
    there.pipe(back).pipe(there);
    ways.push([there, back]);
  }).listen(0, "127.0.0.1");
  await once(network, "listening");
  onTestFinished(() => void network.close());
  const tunnel = await startPortForwardTunnel({
    ...session,
    apiUrl: `http://127.0.0.1:${(network.address() as AddressInfo).port}`,
    remotePort: 8000,
    getAccessToken: getToken,
    pingIntervalMs: 200,
    log: () => {},
  });
  onTestFinished(tunnel.stop);
  const connection = connect(tunnel.localPort, "127.0.0.1");
  connection.write("hello");
  await once(connection, "data");
  for (const [there, back] of ways) {
    // Bytes stop both ways while the sockets stay open, so neither end sees a close or an error.
    there.unpipe().pause();
    back.unpipe().pause();
  }
  // Ends only through the pings: a check that finds nothing read since the one before, 200 ms
  // earlier, terminates the WebSocket, and the local side ends with it.
  expect(await text(connection)).toBe("");
});

test("starts only with an address that can work", async () => {
  const start = (options: Options) =>
    startPortForwardTunnel({
      sessionId: "a",
      remotePort: 8000,
      getAccessToken: getToken,
      ...options,
    });
  // One above the highest port. Both addresses are rejected before anything listens, so there is
  // no tunnel to stop.
  await expect(start({ remotePort: 65_536 })).rejects.toThrow("Invalid remote port: 65536");
  await expect(start({ apiUrl: "ftp://a.example" })).rejects.toThrow(
    "Unsupported API URL scheme: ftp:",
  );
});
