/*
 * Checks when a connection comes back, gives up or stays closed, without a network or real time.
 * openConnection hands it fake sockets and a list of timers, which the test drives by hand: it
 * lets sockets open or fail, and runs the oldest timer with pass. The callbacks write their names
 * into one list, so that their order can be checked too.
 */
import { expect, test } from "vitest";
import {
  createReconnectingWebSocket,
  type ReconnectingWebSocketOptions,
} from "./reconnecting-websocket.ts";

/** The part of a socket that a connection touches; the test plays the network. */
class FakeSocket extends EventTarget {
  sent: string[] = [];
  isClosed = false;
  address: string;
  constructor(address: string) {
    super();
    this.address = address;
  }
  send(text: string) {
    this.sent.push(text);
  }
  /**
   * Only notes the call. The close event comes when the test calls fail, so the time between the
   * two can be looked at.
   */
  close() {
    this.isClosed = true;
  }
  fail(code: number, reason = "") {
    // An ordinary close, code 1000, comes without an error event before it.
    if (code !== 1000) this.dispatchEvent(new Event("error"));
    this.dispatchEvent(Object.assign(new Event("close"), { code, reason }));
  }
}

function openConnection(options: ReconnectingWebSocketOptions = {}) {
  const sockets: FakeSocket[] = [];
  let timers: { run: () => void; delayMs: number }[] = [];
  const calls: string[] = [];
  const log = (name: string) => () => void calls.push(name);
  const connection = createReconnectingWebSocket(
    "ws://server/stream",
    {
      reconnect: { enabled: true },
      onOpen: log("open"),
      onClose: log("close"),
      onError: log("error"),
      ...options,
    },
    {
      open(address) {
        const socket = new FakeSocket(address);
        sockets.push(socket);
        return socket as unknown as WebSocket;
      },
      schedule(run, delayMs) {
        const timer = { run, delayMs };
        timers.push(timer);
        // Cancelling takes the timer from the list, so countTimers sees only what is still waited
        // for.
        return () => {
          timers = timers.filter((other) => other !== timer);
        };
      },
      // A fixed number makes the delays exact.
      random: () => 1,
    },
  );
  connection.start();
  const last = () => sockets[sockets.length - 1] as FakeSocket;
  return {
    connection,
    sockets,
    countTimers: () => timers.length,
    calls,
    last,
    /** Lets the only thing that is waited for happen; the result says how long that took. */
    pass: () => {
      const timer = timers.shift();
      timer?.run();
      return timer?.delayMs;
    },
  };
}

// The number rises with each attempt: the first socket asks for after_seq=5 and the eighth, after
// seven failures, for after_seq=12.
test("comes back for ever, later each time, and asks anew where to go on", () => {
  let seq = 4;
  const { connection, sockets, pass, last } = openConnection({
    queryParams: () => ({ after_seq: (seq += 1) }),
    sessionApiKey: "the key",
  });
  last().dispatchEvent(new Event("open"));
  expect(last().sent).toEqual(['{"type":"auth","session_api_key":"the key"}']);
  const delays = [1006, 1000, 4401, 1006, 1006, 1006, 1006].map((code) => {
    // The failure must also cancel the wait for the socket to open, or pass would run that timer
    // and give 10 000.
    last().fail(code);
    return pass();
  });
  // Each delay doubles the one before, up to 20 800; twice that would be 41 600, but it stops at
  // 39 000. The codes 1000 and 4401 make no difference.
  expect(delays).toEqual([1300, 2600, 5200, 10_400, 20_800, 39_000, 39_000]);
  expect(sockets.map(({ address }) => address.split("?")[1])).toEqual(
    sockets.map((_, index) => `after_seq=${5 + index}`),
  );

  expect(connection.state.getState()).toMatchObject({
    isReconnecting: true,
    error: { message: "WebSocket closed with code 1006: Connection closed unexpectedly" },
  });
  // Only a socket that opens ends the reconnecting and clears the error and the count.
  last().dispatchEvent(new Event("open"));
  expect(connection.state.getState()).toMatchObject({
    connectionState: "OPEN",
    isReconnecting: false,
    attemptCount: 0,
    error: null,
  });
});

test("gives up an attempt that never opens", () => {
  const { pass, last } = openConnection();
  expect(pass()).toBe(10_000);
  expect(last().isClosed).toBe(true);
  // The fake doesn't report its own closing, so the test does it here.
  last().fail(1006);
  expect(pass()).toBe(1300);
});

test("hears nothing more from a socket that was replaced", () => {
  const { connection, sockets, calls, countTimers, last } = openConnection();
  const [first] = sockets;
  first?.dispatchEvent(new Event("open"));
  connection.reconnect();
  last().dispatchEvent(new Event("open"));
  first?.fail(1006);
  expect(connection.state.getState().connectionState).toBe("OPEN");
  // The first socket's late failure adds no second "close" and no "error".
  expect(calls).toEqual(["open", "close", "open"]);

  connection.stop();
  last().fail(1006);
  connection.reconnect();
  expect(last().isClosed).toBe(true);
  // After stop, neither a failure nor reconnect opens a third socket or leaves a timer.
  expect([sockets.length, countTimers()]).toEqual([2, 0]);
});

test("stays closed after a disconnect until it is asked to come back", () => {
  const { connection, sockets, calls, countTimers, last } = openConnection();
  last().dispatchEvent(new Event("open"));
  connection.disconnect();
  expect(connection.state.getState().connectionState).toBe("CLOSING");
  // Even an abnormal end is expected after disconnect: no retry is planned and no "error" is told.
  last().fail(1006);
  expect(connection.state.getState().connectionState).toBe("CLOSED");
  expect(countTimers()).toBe(0);
  expect(calls).toEqual(["open", "close"]);
  connection.reconnect();
  expect(sockets).toHaveLength(2);
});
