/*
 * Runs an OAuth sign-in as a job on a server: starts it, polls its status, shows the job's address
 * in a window, and turns the last status into a test result. Polling has two phases that share one
 * `status` variable, first until the callback is ready, then until the job is over. Whatever the
 * outcome, the window is closed at the end.
 */
import type {
  McpOAuthStartResponse,
  McpOAuthStatus,
  McpTestResponse,
} from "@velquin/agent-server-client";
import { withRetry } from "#/api/with-retry.ts";
import type { SignInWindow } from "#/utils/backends/open-sign-in-window.ts";
import { isWebAddress } from "#/utils/data/is-web-address.ts";

type SignInJob = {
  start: () => Promise<McpOAuthStartResponse>;
  getStatus: (jobId: string) => Promise<McpOAuthStatus>;
};

/**
 * 20 waits of 250 ms make about 5 seconds, 120 of 1000 ms about 2 minutes, plus the time of the
 * requests.
 */
const CALLBACK_CHECKS = { count: 20, everyMs: 250 };
const SIGN_IN_CHECKS = { count: 120, everyMs: 1000 };

const NOT_COMPLETED: McpTestResponse = {
  ok: false,
  error: "OAuth authorization was not completed",
  error_kind: "authorization",
};

const isOver = ({ status }: McpOAuthStatus) => status === "succeeded" || status === "failed";

/**
 * A timeout that came with an address turns from kind "timeout" into "authorization", but keeps
 * the server's error text if there is one.
 */
function toTestResponse(status: McpOAuthStatus): McpTestResponse {
  const { tools = [], tool_result, oauth_state, error, error_kind = "unknown" } = status;
  if (status.status === "succeeded") return { ok: true, tools, tool_result, oauth_state };
  // The server waited for the user, not the other way round.
  if (error_kind === "timeout" && status.authorization_url) {
    return { ...NOT_COMPLETED, ...(error && { error }) };
  }
  return { ok: false, error: error || "OAuth authorization did not complete", error_kind };
}

/** Sends the user to the service's own page, and waits until it has sent him back, or he gives up. */
export async function signInToMcpServer(
  { start, getStatus }: SignInJob,
  signInWindow: SignInWindow,
  signal?: AbortSignal,
): Promise<McpTestResponse> {
  try {
    const { ok, job_id, authorization_url: address, error, error_kind } = await start();
    // The address is the foreign server's choice, and may be a script.
    if (!ok || !job_id || (address && !isWebAddress(address))) {
      return {
        ok: false,
        error: error || "Could not start OAuth authorization",
        error_kind: error_kind ?? "unknown",
      };
    }
    // Without an address there is nothing to show, so the window needn't stay open while the job
    // is polled.
    if (!address) signInWindow.close();

    const read = () => withRetry(() => getStatus(job_id));
    let status = await read();
    async function readUntil(
      isReached: (status: McpOAuthStatus) => boolean,
      { count, everyMs }: typeof SIGN_IN_CHECKS,
    ): Promise<void> {
      // An abort throws nothing: it is noticed between checks, so a wait that has begun still ends
      // with one more read.
      for (let check = 0; check < count && !isReached(status) && !signal?.aborted; check++) {
        await new Promise((resolve) => setTimeout(resolve, everyMs));
        status = await read();
      }
    }

    // If the callback isn't ready after these checks, the address is shown all the same.
    await readUntil((latest) => isOver(latest) || latest.callback_ready, CALLBACK_CHECKS);
    if (!isOver(status) && address) {
      // Nobody can sign in through a blocked window, so the long wait is skipped.
      if (signInWindow.isBlocked) return NOT_COMPLETED;
      signInWindow.show(address);
    }
    await readUntil(isOver, SIGN_IN_CHECKS);
    if (isOver(status)) return toTestResponse(status);
    if (address) return NOT_COMPLETED;
    return { ok: false, error: "OAuth authorization timed out", error_kind: "timeout" };
  } finally {
    signInWindow.close();
  }
}
