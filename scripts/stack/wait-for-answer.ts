/*
 * Polls an HTTP address until it answers with success, the time is up or the caller sees no point
 * in going on.
 */
import { setTimeout as pause } from "node:timers/promises";
import { requestFailureOf } from "./errors.ts";

const POLL_MS = 500;
const POLL_REQUEST_MS = 5000;

/** Asks an address again and again until it answers with success. */
export async function waitForAnswer(
  address: string,
  timeoutMs: number,
  isPointless: () => boolean = () => false,
): Promise<{ isReady: boolean; lastError: string }> {
  const end = Date.now() + timeoutMs;
  let lastError = "";
  for (let left = timeoutMs; left > 0 && !isPointless(); left = end - Date.now()) {
    try {
      // A hanging request is aborted after 5000 ms, or sooner near the end: with 1200 ms left,
      // after 1200.
      const signal = AbortSignal.timeout(Math.min(left, POLL_REQUEST_MS));
      const answer = await fetch(address, { signal });
      await answer.body?.cancel();
      if (answer.ok) return { isReady: true, lastError: "" };
    } catch (error) {
      lastError = requestFailureOf(error);
    }
    // The pause is not cut to the time left, so a failed wait can end up to about half a second
    // late.
    await pause(POLL_MS);
  }
  return { isReady: false, lastError };
}
