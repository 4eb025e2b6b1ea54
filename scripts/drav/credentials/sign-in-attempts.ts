import { createHash, randomBytes, randomUUID } from "node:crypto";
import { setTimeout as sleep } from "node:timers/promises";
import type { OAuthClient } from "./oauth-client.ts";

const LIFETIME_MS = 10 * 60_000;
/** The page's next question must still find the result. */
const RESULT_KEPT_MS = 60_000;

const NO_LONGER_OPEN = "This sign-in is no longer open. Start again.";

type SignInProgress = {
  status: "pending" | "done" | "failed";
  /** The reason of "failed". */
  message?: string | null;
};

/** A sign-in between the visit to the provider and the return. */
type SignInAttempt = {
  readonly id: string;
  readonly clientId: string;
  readonly redirectUri: string;
  readonly verifier: string;
  /** The user has given up while the return was being worked on: nothing may come of it. */
  isCancelled: boolean;
};

type Entry = SignInAttempt & {
  state: string;
  createdAt: number;
  isClaimed: boolean;
  progress: SignInProgress;
  settled: AbortController;
};

/** Every sign-in that is under way in this process. */
export function createSignInAttempts(
  oauth: Pick<OAuthClient, "buildAuthorizeUrl">,
  lifetime = LIFETIME_MS,
) {
  const entries = new Map<string, Entry>();
  const isPending = (entry: Entry) => !entry.isClaimed && entry.progress.status === "pending";

  const settle = (id: string, progress: SignInProgress) => {
    const entry = entries.get(id);
    if (!entry) return;
    entry.progress = progress;
    entry.settled.abort();
    const remaining = entry.createdAt + lifetime - Date.now();
    setTimeout(() => entries.delete(id), Math.max(remaining, RESULT_KEPT_MS)).unref();
  };

  /** Whoever waits for it learns why; later questions find nothing. */
  const end = (id: string, message: string) => {
    settle(id, { status: "failed", message });
    entries.delete(id);
  };

  return {
    begin(clientId: string, redirectUri: string) {
      const verifier = randomBytes(32).toString("base64url");
      const challenge = createHash("sha256").update(verifier).digest("base64url");
      const state = randomBytes(24).toString("base64url");
      const entry: Entry = {
        id: randomUUID(),
        clientId,
        redirectUri,
        verifier,
        isCancelled: false,
        state,
        createdAt: Date.now(),
        isClaimed: false,
        progress: { status: "pending" },
        settled: new AbortController(),
      };
      entries.set(entry.id, entry);
      setTimeout(() => {
        if (isPending(entry)) end(entry.id, "This sign-in expired. Start again.");
      }, lifetime).unref();
      const authorizeUrl = oauth.buildAuthorizeUrl(clientId, redirectUri, state, challenge);
      return { attemptId: entry.id, authorizeUrl };
    },

    /**
     * The attempt that a return belongs to. Only the first return gets it, and with an id only the
     * return to that attempt.
     */
    claim(state: string | null, attemptId?: string): SignInAttempt | null {
      const entry = [...entries.values()].find(
        (candidate) => candidate.state === state && isPending(candidate),
      );
      if (!entry || (attemptId !== undefined && attemptId !== entry.id)) return null;
      entry.isClaimed = true;
      return entry;
    },

    isOpen(attemptId: string): boolean {
      const entry = entries.get(attemptId);
      return entry !== undefined && isPending(entry);
    },

    succeed: (attemptId: string) => settle(attemptId, { status: "done", message: null }),
    fail: (attemptId: string, message: string) => settle(attemptId, { status: "failed", message }),

    /** Answers as soon as the attempt is settled, and "pending" when the time is over. */
    async wait(attemptId: string, limit: number): Promise<SignInProgress> {
      const entry = entries.get(attemptId);
      if (!entry) return { status: "failed", message: NO_LONGER_OPEN };
      const { signal } = entry.settled;
      // Settling wakes it by an abort.
      await sleep(limit, undefined, { signal, ref: false }).catch(() => {});
      return entry.progress;
    },

    /** A finished sign-in stays finished. */
    cancel(attemptId: string): void {
      const entry = entries.get(attemptId);
      if (!entry || entry.progress.status === "done") return;
      entry.isCancelled = true;
      end(attemptId, "Sign-in was cancelled.");
    },
  };
}
