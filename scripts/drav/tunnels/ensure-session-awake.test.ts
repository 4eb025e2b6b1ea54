/*
 * Checks that waiting for a session resumes a paused one a single time, and ends with an error
 * when the session fails or the time runs out. Both tests use a client of a local provider and
 * replace only its resume call: one test counts the calls, the other sets the status that follows.
 */
import { expect, test, vi } from "vitest";
import { ensureSessionAwake } from "./ensure-session-awake.ts";
import { openSessionForTest } from "./open-session-for-test.ts";

test("resumes a paused session once, and waits until it is ready", async () => {
  const { api, sessionId } = await openSessionForTest();
  const resumeSession = vi.fn<typeof api.resumeSession>((...call) => api.resumeSession(...call));
  const wake = () =>
    ensureSessionAwake({ api: { ...api, resumeSession }, sessionId, pollIntervalMs: 2 });
  await api.pauseSession(sessionId);
  expect(await wake()).toMatchObject({ session_id: sessionId, status: "SESSION_STATUS_READY" });
  // The session is ready by now, so the first read is enough and the count stays at one.
  await wake();
  expect(resumeSession).toHaveBeenCalledOnce();
});

test.each([
  ["PAUSED", "PAUSED", "Timed out waiting for session ID to become ready.", 300],
  ["PAUSED", "FAILED", "Session ID became SESSION_STATUS_FAILED while resuming.", undefined],
  ["FAILED", "READY", "Session ID is SESSION_STATUS_FAILED and cannot be connected to.", undefined],
])("gives up on a session that is %s and then %s", async (first, then, message, timeoutMs) => {
  const { api, sessionId, control } = await openSessionForTest();
  const become = (status: string) => control("PATCH", `sessions/${sessionId}`, { status });
  await become(first);
  // Decides what the next poll sees. With PAUSED after PAUSED the loop goes on until the 300 ms
  // are over; a session that starts as FAILED never gets here.
  const resumeSession = async () => {
    await become(then);
  };
  const options = { api: { ...api, resumeSession }, sessionId, pollIntervalMs: 5, timeoutMs };
  await expect(ensureSessionAwake(options)).rejects.toThrow(message.replace("ID", sessionId));
});
