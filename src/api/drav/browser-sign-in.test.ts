/*
 * Checks how a browser sign-in is followed through a bridge: how often it asks, when it gives up
 * and what it returns. `follow` plays a list of answers under fake timers and reports the end, the
 * seconds at which each question came and the attempts that were cancelled, which the table
 * compares together. The last test needs no timers, as its question is never answered.
 */
import { afterEach, expect, test, vi } from "vitest";
import { awaitBrowserSignIn } from "./browser-sign-in.ts";
import type { DravAuthState, DravSignInProgress } from "./drav-records.ts";
import type { DravBridge } from "./get-drav-bridge.ts";

afterEach(() => void vi.useRealTimers());

const AUTH_STATE = { canUseOAuth: true } as DravAuthState;
const PENDING = { status: "pending" } as const;
const DONE = { status: "done", authState: AUTH_STATE } as const;
const LOST = new Error("lost");

/** Follows a sign-in of which the bridge tells this, and tells when it was asked. */
async function follow(answers: (DravSignInProgress | Error)[]) {
  // Has to come before `startedAt`, because the clock is faked as well.
  vi.useFakeTimers();
  const startedAt = Date.now();
  const askedAt: number[] = [];
  const cancelled: string[] = [];
  const bridge: Partial<DravBridge> = {
    async awaitSignIn() {
      // The number of questions so far picks the answer, so it is read before the new time is
      // pushed. Past the end of the list the sign-in stays pending.
      const answer = answers[askedAt.length] ?? PENDING;
      askedAt.push((Date.now() - startedAt) / 1000);
      if (answer instanceof Error) throw answer;
      return answer;
    },
    async cancelSignIn(attemptId) {
      cancelled.push(attemptId);
    },
  };
  const { signal } = new AbortController();
  // `String` turns an error into text that the table can hold, such as "Error: No.", and handles
  // the rejection before the timers run.
  const ending = awaitBrowserSignIn(bridge as DravBridge, "attempt", signal).catch(String);
  await vi.runAllTimersAsync();
  return { end: await ending, askedAt, cancelled };
}

test.each([
  ["asks until it is done", [PENDING, DONE], AUTH_STATE, [0, 1], []],
  ["tells why it failed", [{ status: "failed", message: "No." }], "Error: No.", [0], []],
  [
    "outlives a server that is away for a moment",
    [LOST, LOST, LOST, PENDING, LOST, DONE],
    AUTH_STATE,
    [0, 2, 6, 14, 15, 17],
    [],
  ],
  ["gives up a server that stays away", Array(9).fill(LOST), `${LOST}`, [0, 2, 6, 14], ["attempt"]],
] as const)("%s", async (_title, answers, end, askedAt, cancelled) => {
  // Lost answers are followed by pauses of 2, 4 and 8 seconds, hence 0, 2, 6 and 14. A pending
  // answer at 14 resets the pause to 1 second, so the next loss comes at 15 and its retry at 17. A
  // fourth loss in a row ends it without another pause.
  expect(await follow([...answers])).toEqual({ end, askedAt, cancelled });
});

test("ends at once when it is given up, though the question is still open", async () => {
  const giving = new AbortController();
  const bridge = { awaitSignIn: () => new Promise(() => {}) } as Partial<DravBridge> as DravBridge;
  const ending = awaitBrowserSignIn(bridge, "attempt", giving.signal);
  giving.abort();
  expect(await ending).toBeNull();
});
