/*
 * Asks a bridge about one sign-in attempt until it is done, fails, is given up or stays unanswered
 * four times in a row. Every question and every pause races against one promise that the abort
 * resolves, so neither can hold up the end.
 */
import type { DravAuthState } from "./drav-records.ts";
import type { DravBridge } from "./get-drav-bridge.ts";

const MIN_AWAIT_INTERVAL_MS = 1000;
const MAX_FAILED_AWAITS = 4;

/** Follows a sign-in at the provider's page to its end; null once `signal` gives it up. */
export async function awaitBrowserSignIn(
  bridge: DravBridge,
  attemptId: string,
  signal: AbortSignal,
): Promise<DravAuthState | null> {
  const release = new Promise<null>((resolve) => {
    signal.addEventListener("abort", () => resolve(null));
  });
  // An error becomes an answer here, so a question left behind after an abort can't reject
  // unhandled.
  const ask = async () => {
    try {
      return (await bridge.awaitSignIn?.(attemptId)) ?? null;
    } catch (error) {
      return { status: "unanswered" as const, error };
    }
  };

  let failures = 0;
  while (!signal.aborted) {
    const askedAt = Date.now();
    const answer = await Promise.race([ask(), release]);
    if (!answer || signal.aborted) return null;
    if (answer.status === "done") return answer.authState;
    if (answer.status === "failed") {
      throw new Error(answer.message || "DigitalOcean sign-in failed.");
    }
    failures = answer.status === "unanswered" ? failures + 1 : 0;
    if (answer.status === "unanswered" && failures === MAX_FAILED_AWAITS) {
      bridge.cancelSignIn?.(attemptId).catch(() => {});
      throw answer.error;
    }
    // Counted from the moment of asking: 1 second normally, then 2, 4 and 8 after failures. A slow
    // answer uses up the pause.
    const rest = askedAt + MIN_AWAIT_INTERVAL_MS * 2 ** failures - Date.now();
    await Promise.race([release, new Promise((resolve) => setTimeout(resolve, rest))]);
  }
  return null;
}
