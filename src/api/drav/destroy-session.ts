import { requireDravBridge } from "./get-drav-bridge.ts";

const endingSessionIds = new Set<string>();

/** Such a session stops answering before the page has forgotten it, and is not to be reached again. */
export const isDravSessionEnding = (sessionId: string): boolean => endingSessionIds.has(sessionId);

/** Fails when the provider keeps the session. */
export async function destroyDravSession(sessionId: string): Promise<void> {
  endingSessionIds.add(sessionId);
  try {
    await requireDravBridge().destroySession(sessionId);
  } catch (error) {
    endingSessionIds.delete(sessionId);
    throw error;
  }
}
