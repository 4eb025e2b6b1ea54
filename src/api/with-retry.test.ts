/*
 * Counts the calls `withRetry` makes: up to the limit for failures that may pass, one for a
 * refusal. A base delay of 1 ms keeps the pauses short.
 */
import { expect, test } from "vitest";
import { withRetry } from "./with-retry.ts";

test.each([
  ["an error of the server", { status: 503 }, 3],
  ["too many requests", { status: 429 }, 3],
  ["no answer", new Error("down"), 3],
  ["a refusal", { status: 404 }, 1],
  ["a refusal in the answer", { response: { status: 401 } }, 1],
])("%s", async (_name, failure, attempts) => {
  let count = 0;
  const fail = () => {
    count += 1;
    return Promise.reject(failure);
  };
  await expect(withRetry(fail, 3, 1)).rejects.toBe(failure);
  expect(count).toBe(attempts);
});

test("the first success counts", async () => {
  // `pop` takes from the end, so the rejection comes first.
  const answers = [Promise.resolve("late"), Promise.reject(new Error("down"))];
  expect(await withRetry(async () => answers.pop(), 3, 1)).toBe("late");
});
