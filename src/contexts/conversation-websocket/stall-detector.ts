import type { EventStream } from "./event-stream.ts";

type WatchedStream = Pick<EventStream, "getLastSeq" | "isAnswerDue">;

/**
 * A connection can die without a word: the computer slept, a router forgot it. To the page that looks
 * like a quiet conversation; only the server's own count tells the two apart.
 *
 * The result is to be asked now and then while the connection seems open, and says whether to make a
 * new one. It costs a request only when nothing has come since it was asked last.
 */
export function createStallDetector(stream: WatchedStream) {
  let lastSeq = -1;
  let promisedSeq = -1;
  let wasAnswerDue = false;
  // A server that never sends what it counts is asked less and less often.
  let rounds = 0;
  let patience = 1;

  return async function isStalled(getEventCount: () => Promise<number>): Promise<boolean> {
    const isSilent = wasAnswerDue && stream.isAnswerDue();
    wasAnswerDue = stream.isAnswerDue();
    if (isSilent) return true;

    const seq = stream.getLastSeq() ?? -1;
    if (seq !== lastSeq) {
      lastSeq = seq;
      rounds = 0;
      patience = 1;
      return false;
    }
    if (promisedSeq <= seq) {
      promisedSeq = (await getEventCount()) - 1;
      return false;
    }
    rounds += 1;
    if (rounds < patience) return false;
    rounds = 0;
    patience *= 2;
    return true;
  };
}
