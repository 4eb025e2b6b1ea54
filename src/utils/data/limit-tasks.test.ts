/*
 * Starts five tasks with room for two, and notes how many are running as each one begins.
 */
import { expect, test } from "vitest";
import { limitTasks } from "./limit-tasks.ts";

test("so many run at once, and one that fails makes room like any other", async () => {
  const run = limitTasks(2);
  let running = 0;
  const counts: number[] = [];
  const task = async (fails: boolean) => {
    // Counted before the first await, so a task that is let in too early is noticed.
    counts.push((running += 1));
    await Promise.resolve();
    running -= 1;
    if (fails) throw new Error("no");
  };
  const calls = [true, false, true, false, false].map((fails) => run(() => task(fails)));
  // Two of the calls reject, and `Promise.all` would fail at the first.
  const results = await Promise.allSettled(calls);
  expect(results.filter(({ status }) => status === "fulfilled")).toHaveLength(3);
  expect(counts).toHaveLength(5);
  expect(Math.max(...counts)).toBe(2);
});
