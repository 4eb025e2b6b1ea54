/*
 * Plays a connection to endWhenSilent with a bare emitter and a few counters, and checks whether
 * it is ended or kept. Each row gives a starting state and what a ping changes in it. Whichever
 * comes first settles the outcome: a call to terminate, or the fifth ping.
 */
import { EventEmitter } from "node:events";
import type { WebSocket } from "ws";
import { expect, test } from "vitest";
import { endWhenSilent } from "./end-when-silent.ts";

const QUIET = { bytesRead: 0, bytesWritten: 0, writableLength: 0, isPaused: false };

test.each<[string, "kept" | "ended", Partial<typeof QUIET>, (state: typeof QUIET) => void]>([
  ["that answers", "kept", {}, (state) => (state.bytesRead += 2)],
  ["that says nothing", "ended", {}, () => {}],
  ["whose answers wait for a slow reader", "kept", { isPaused: true }, () => {}],
  [
    "that still takes an upload",
    "kept",
    { writableLength: 9 },
    (state) => (state.bytesWritten += 9),
  ],
  ["that takes no more of an upload", "ended", { writableLength: 9 }, () => {}],
])("a connection %s is %s", async (_, expected, first, onPing) => {
  const state = { ...QUIET, ...first };
  const upstream = new EventEmitter();
  const outcome = new Promise((resolve) => {
    let pings = 0;
    Object.defineProperty(upstream, "isPaused", { get: () => state.isPaused });
    Object.assign(upstream, {
      terminate: () => resolve("ended"),
      ping() {
        pings += 1;
        if (pings === 5) resolve("kept");
        onPing(state);
      },
    });
  });
  endWhenSilent(upstream as WebSocket, 5);
  // The state itself serves as the socket, so what onPing adds to its counters shows up there at
  // once.
  upstream.emit("upgrade", { socket: state });
  expect(await outcome).toBe(expected);
  upstream.emit("close");
});
