/*
 * Follows sign-in attempts from begin through claim to their end, without a provider or a browser.
 * A helper starts one attempt and hands out its id and state, and the tests then check which calls
 * still change it and what a waiting caller is told.
 */
import { setTimeout as pause } from "node:timers/promises";
import { expect, test } from "vitest";
import { createSignInAttempts } from "./sign-in-attempts.ts";

const start = (lifetime?: number) => {
  // The address is just the state, so the test can read from authorizeUrl what a provider would
  // send back.
  const attempts = createSignInAttempts(
    { buildAuthorizeUrl: (_client, _back, state) => state },
    lifetime,
  );
  const { attemptId: id, authorizeUrl: state } = attempts.begin(
    "client",
    "http://127.0.0.1/callback",
  );
  return { attempts, id, state };
};

test("one return finishes a sign-in, and whoever waits learns of it", async () => {
  const { attempts, id, state } = start();
  expect(await attempts.wait(id, 0)).toEqual({ status: "pending" });
  // A claim with the wrong id must leave the attempt unclaimed, or the right one below would find
  // nothing.
  expect(attempts.claim(state, "another")).toBeNull();
  expect(attempts.claim("guessed")).toBeNull();
  expect(attempts.isOpen(id)).toBe(true);
  expect(attempts.claim(state, id)).toMatchObject({ id, clientId: "client" });
  expect(attempts.claim(state, id)).toBeNull();
  expect(attempts.isOpen(id)).toBe(false);
  const waiting = attempts.wait(id, 60_000);
  attempts.succeed(id);
  expect(await waiting).toEqual({ status: "done", message: null });
  attempts.cancel(id);
  expect(await attempts.wait(id, 60_000)).toEqual({ status: "done", message: null });
});

test("a sign-in that is cancelled or expires is over", async () => {
  const cancelled = start();
  const attempt = cancelled.attempts.claim(cancelled.state);
  const waiting = cancelled.attempts.wait(cancelled.id, 60_000);
  cancelled.attempts.cancel(cancelled.id);
  expect(await waiting).toEqual({ status: "failed", message: "Sign-in was cancelled." });
  // claim hands out the entry itself, so whoever is working on the return sees the cancellation on
  // the object it holds.
  expect(attempt?.isCancelled).toBe(true);

  const { attempts, id, state } = start(20);
  expect(await attempts.wait(id, 60_000)).toMatchObject({
    message: "This sign-in expired. Start again.",
  });
  expect(attempts.claim(state)).toBeNull();
  // The first wait held the entry when it expired. By now it is deleted, hence the other message.
  expect(await attempts.wait(id, 60_000)).toMatchObject({
    message: "This sign-in is no longer open. Start again.",
  });
  // Claimed within its 20 ms, the attempt is no longer pending when the timer fires, so it can
  // still succeed after 40 ms.
  const working = start(20);
  working.attempts.claim(working.state);
  await pause(40);
  working.attempts.succeed(working.id);
  expect(await working.attempts.wait(working.id, 0)).toMatchObject({ status: "done" });
});
