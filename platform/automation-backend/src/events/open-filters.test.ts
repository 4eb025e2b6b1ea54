/*
 * Checks the queue of events and the handling of one that is too large, on real filters with their
 * worker process. The first test holds a turn open by hand to see what may wait behind it.
 */
import { expect, onTestFinished, test } from "vitest";
import { openFilters } from "./open-filters.ts";

test("events take turns, and what waits has a limit", async () => {
  const filters = openFilters(console);
  onTestFinished(() => filters.close());
  let finish = () => {};
  const first = filters.inTurn(Buffer.from("1"), async () => {
    await new Promise<void>((resolve) => (finish = resolve));
  });
  const done: string[] = [];
  const take = (bytes: Buffer) =>
    filters.inTurn(bytes, async (payload) => void done.push(payload.slice(0, 1)));
  // Its turn has come: it waits no more.
  await new Promise(setImmediate);
  // Together exactly 100,000,000 bytes, which is still allowed; one more byte is refused.
  const waiting = [take(Buffer.alloc(99_999_999, "a")), take(Buffer.from("b"))];
  await expect(take(Buffer.from("c"))).rejects.toMatchObject({ status: 503 });
  expect(done).toEqual([]);
  finish();
  await Promise.all([first, ...waiting]);
  // Bytes stop counting once their turn comes, so there is room again.
  await take(Buffer.from("d"));
  expect(done).toEqual(["a", "b", "d"]);
});

test("an event that no filter can read puts none of them to rest", async () => {
  const filters = openFilters(console);
  onTestFinished(() => filters.close());
  const event = `{"type":"x","values":[${Array(4_000_000).fill("[]").join(",")}]}`;
  await expect(filters.evaluate(event, ["type"])).rejects.toMatchObject({ status: 413 });
  // The same expression is answered at once, which shows that the large event did not put it to
  // rest.
  expect(await filters.evaluate('{"type":"y"}', ["type"])).toEqual([{ holds: true, text: "y" }]);
}, 20_000);
