import { type QueryClient, QueryObserver } from "@tanstack/react-query";
import { getRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import {
  getBackendHealthEntry,
  resetBackendHealth,
  subscribeBackendHealth,
} from "#/api/backend-registry/health-store.ts";
import { connectDravSession, getDravBackendLocalPort } from "#/api/drav/connect-session.ts";
import { isDravSessionEnding } from "#/api/drav/destroy-session.ts";
import type { BackendOperations } from "#/contexts/backend-operations.ts";
import { BACKEND_HEALTH_QUERY_KEYS, DRAV_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { freshlyAttached } from "./freshly-attached.ts";
import { getDravAuthStateQuery, getUsableConnectionId } from "./use-drav-auth-state.ts";

const countFailures = (backendId: string) =>
  getBackendHealthEntry(backendId)?.consecutiveFailures ?? 0;

type Keeper = {
  queryClient: QueryClient;
  updateBackend: BackendOperations["updateBackend"];
  /** Nothing more is being done for the backend right now: it answers, or can't be reached. */
  onSettled: (isReached: boolean) => void;
  signal: AbortSignal;
};

/**
 * Opens the way to a managed agent's session again: after a start, and once whenever it stops
 * answering, as after the provider has paused it. That wakes the session, which costs money, so it is
 * done only while the user sees the page.
 */
export function keepDravSession(
  backendId: string,
  { queryClient, updateBackend, onSettled, signal }: Keeper,
): void {
  let failures = countFailures(backendId);
  // Tunnels end with the process that has them, and a session that nobody works with falls asleep.
  let isLost = !freshlyAttached.delete(backendId);
  let isRestoring = false;
  const signIn = new QueryObserver(queryClient, {
    ...getDravAuthStateQuery(),
    notifyOnChangeProps: ["data", "isPending"],
  });

  async function restore(backend: Backend, sessionId: string): Promise<void> {
    isRestoring = true;
    let isReached = false;
    try {
      const host = await connectDravSession(sessionId, {
        localPort: getDravBackendLocalPort(backend),
        // A session that couldn't even be reached is tried again at the next occasion.
        onTunnelReady: () => (isLost = false),
      });
      isReached = true;
      if (host !== backend.host) updateBackend(backendId, { host });
      resetBackendHealth(backendId);
      void queryClient.resetQueries({ queryKey: BACKEND_HEALTH_QUERY_KEYS.forBackend(backendId) });
      // It may have been woken.
      void queryClient.invalidateQueries({ queryKey: DRAV_QUERY_KEYS.allAgents });
      void queryClient.refetchQueries({
        type: "active",
        predicate: ({ state }) => state.status === "error",
      });
    } catch {
      // The screens tell of a backend that doesn't answer.
    } finally {
      isRestoring = false;
      onSettled(isReached);
    }
  }

  function restoreIfLost(): void {
    const { data, isPending } = signIn.getCurrentResult();
    if (!isLost || isRestoring || isPending || document.hidden) return;
    const backend = getRegisteredBackends().find(({ id }) => id === backendId);
    const sessionId = backend?.dravSessionId;
    if (sessionId && !isDravSessionEnding(sessionId) && getUsableConnectionId(data)) {
      void restore(backend, sessionId);
    } else {
      onSettled(false);
    }
  }

  function watchHealth(): void {
    const previous = failures;
    failures = countFailures(backendId);
    if (failures === previous) return;
    if (previous === 0) isLost = true;
    restoreIfLost();
  }

  const stopWatching = [signIn.subscribe(restoreIfLost), subscribeBackendHealth(watchHealth)];
  signal.addEventListener("abort", () => stopWatching.forEach((stop) => stop()));
  document.addEventListener("visibilitychange", restoreIfLost, { signal });
  window.addEventListener("online", restoreIfLost, { signal });
  if (isLost) restoreIfLost();
  else onSettled(true);
}
