/*
 * Reads a session's status, resumes the session if it is paused, and polls until it is ready,
 * terminal or out of time. One signal, made of the deadline and the caller's own, goes into each
 * request and each pause, so either ends the wait wherever it stands.
 */
import { setTimeout as pause } from "node:timers/promises";
import type { DravApiClient, DravSession } from "./drav-api-client.ts";
import {
  isTerminalSessionStatus,
  SESSION_STATUS_PAUSED,
  SESSION_STATUS_READY,
} from "./session-status.ts";

type Options = {
  api: Pick<DravApiClient, "getSession" | "resumeSession">;
  sessionId: string;
  pollIntervalMs?: number;
  /** Bounds the whole wait. */
  timeoutMs?: number;
  /** Ends the wait for whoever no longer needs the session. */
  signal?: AbortSignal;
};

/** Resolves once the session can serve a tunnel. One that is paused is resumed, once. */
export async function ensureSessionAwake({
  api,
  sessionId,
  pollIntervalMs = 2_000,
  timeoutMs = 120_000,
  signal,
}: Options): Promise<DravSession> {
  const deadline = AbortSignal.timeout(timeoutMs);
  const end = signal ? AbortSignal.any([signal, deadline]) : deadline;

  async function read(describeEnd: (status: string) => string): Promise<DravSession> {
    const session = await api.getSession(sessionId, end);
    if (!session) throw new Error(`DigitalOcean returned no session ${sessionId}.`);
    if (isTerminalSessionStatus(session.status)) throw new Error(describeEnd(session.status ?? ""));
    return session;
  }

  try {
    let session = await read(
      (status) => `Session ${sessionId} is ${status} and cannot be connected to.`,
    );
    // The status at hand is still the paused one, so the loop below runs at least once and reads
    // the session anew.
    if (session.status === SESSION_STATUS_PAUSED) await api.resumeSession(sessionId, end);
    while (session.status !== SESSION_STATUS_READY) {
      await pause(pollIntervalMs, undefined, { signal: end });
      session = await read((status) => `Session ${sessionId} became ${status} while resuming.`);
    }
    return session;
  } catch (error) {
    // An abort arrives as whatever the interrupted call threw, so the deadline itself is asked.
    // Before it has passed, a terminal status or the caller's abort goes on unchanged.
    if (!deadline.aborted) throw error;
    throw new Error(`Timed out waiting for session ${sessionId} to become ready.`, {
      cause: error,
    });
  }
}
