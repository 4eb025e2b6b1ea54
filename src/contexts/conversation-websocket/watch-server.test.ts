import { expect, test } from "vitest";
import { type ServerPresence, watchServer } from "./watch-server.ts";

test("tells a server that has ended from a network that is away, and when either is back", async () => {
  const timers: (() => void)[] = [];
  const told: ServerPresence[] = [];
  const answers = [
    () => Promise.reject(new TypeError("Failed to fetch")),
    // Sent into a dead network: nobody waits for its end.
    () => new Promise(() => {}),
    () => Promise.reject({ status: 502 }),
    () => Promise.reject({ status: 503 }),
    // It is a server that refuses.
    () => Promise.reject({ status: 401 }),
    () => Promise.resolve(12),
    () => Promise.reject(new TypeError("Failed to fetch")),
  ];
  const stop = watchServer(
    () => answers.shift()?.() ?? Promise.resolve(),
    (run) => {
      timers.push(run);
      return () => {};
    },
    (presence) => told.push(presence),
  );
  const passTime = async () => {
    await new Promise(setImmediate);
    timers.shift()?.();
  };
  while (answers.length > 1) await passTime();
  await new Promise(setImmediate);
  expect(told).toEqual(["away", "ended", "there"]);

  timers.shift()?.();
  stop();
  await new Promise(setImmediate);
  expect(told).toHaveLength(3);
});
