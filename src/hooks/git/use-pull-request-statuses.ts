/*
 * Reads the status of many pull requests, each under a query of its own, and returns those that
 * have arrived as a map. The `QueriesObserver` is driven by hand, so that its notifications can be
 * gathered into fewer renders. All requests of the page pass through one limiter, and a count of
 * the mounted hooks decides whether the shared refresh timer runs.
 */
import {
  QueriesObserver,
  type QueryClient,
  type QueryFunctionContext,
  useQueryClient,
} from "@tanstack/react-query";
import type { PullRequestReference, PullRequestStatus } from "@velquin/agent-server-client";
import { useCallback, useEffect, useMemo, useState, useSyncExternalStore } from "react";
import { assertActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import { fetchPullRequestStatus } from "#/api/git/fetch-pull-request-status.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import { limitTasks } from "#/utils/data/limit-tasks.ts";
import { formatPullRequestKey } from "#/utils/git/format-pull-request-key.ts";
import { getGitQueryScope } from "./git-query-scope.ts";
import { refreshWhileUsed } from "./refresh-while-used.ts";

const QUERY_KEY = ["pull-request-status"];

/** A board may have hundreds, which mustn't keep the page's other requests waiting. */
const inTurn = limitTasks(3);
/** Nor should each that arrives draw the board anew. */
const ARRIVAL_INTERVAL_MS = 200;

/**
 * Shared by the whole module. With two hooks mounting and unmounting it goes 1, 2, 1, 0: the timer
 * starts at the first step and stops at the last.
 */
let users = 0;
let stopRefreshing = () => {};

/** However many parts of the page show pull requests, one timer refreshes them all. */
function keepRefreshing(client: QueryClient): () => void {
  users += 1;
  if (users === 1) {
    // The key is a prefix that matches the status queries of any scope. Of these, ones that nobody
    // observes or that are still fresh are left out, and a request under way is left to finish.
    const stale = { queryKey: QUERY_KEY, type: "active", stale: true } as const;
    stopRefreshing = refreshWhileUsed(
      () => void client.refetchQueries(stale, { cancelRefetch: false }),
    );
  }
  return () => {
    users -= 1;
    if (users === 0) stopRefreshing();
  };
}

/**
 * The key travels with the status, so a result can go into the map without a search for the
 * reference it belongs to.
 */
type StatusEntry = readonly [key: string, status: PullRequestStatus];

/** By `formatPullRequestKey`. Those that are still on their way, or can't be read, are missing. */
export function usePullRequestStatuses(
  references: readonly PullRequestReference[],
): ReadonlyMap<string, PullRequestStatus> {
  const active = useActiveBackend();
  const client = useQueryClient();
  useEffect(() => keepRefreshing(client), [client]);
  const queries = useMemo(() => {
    // A map holds one value for a key, so a pull request named twice gets one query.
    const byKey = new Map(references.map((ref) => [formatPullRequestKey(ref), ref]));
    return [...byKey].map(([key, reference]) => ({
      ...QUIET_QUERY_OPTIONS,
      queryKey: [...QUERY_KEY, ...getGitQueryScope(active), key],
      queryFn: ({ signal }: QueryFunctionContext): Promise<StatusEntry> =>
        inTurn(async () => {
          // Nobody may be looking any more.
          signal.throwIfAborted();
          // Checked when the turn comes, as the backend may have been switched during the wait.
          assertActiveEnvironment(active);
          return [key, await fetchPullRequestStatus(reference)];
        }),
      refetchOnWindowFocus: false,
      notifyOnChangeProps: ["data" as const],
    }));
  }, [references, active]);

  // Made once for each mounted hook. Later lists reach it through the effect below, so the
  // subscription outlives them.
  const [observer] = useState(() => new QueriesObserver(client, queries));
  useEffect(() => observer.setQueries(queries), [observer, queries]);
  const subscribe = useCallback(
    (listener: () => void) => {
      let timer: ReturnType<typeof setTimeout> | undefined;
      const stopObserving = observer.subscribe(() => {
        // The first arrival starts the timer and others join it: at 0, 50 and 150 ms they cause
        // one call at 200 ms. It isn't started anew, so a steady stream can't hold the drawing
        // back.
        timer ??= setTimeout(() => {
          timer = undefined;
          listener();
        }, ARRIVAL_INTERVAL_MS);
      });
      // A timer left running would call the listener after it has unsubscribed.
      return () => {
        clearTimeout(timer);
        stopObserving();
      };
    },
    [observer],
  );
  const results = useSyncExternalStore(subscribe, () => observer.getCurrentResult());
  // A query that has never succeeded has no data and drops out. One whose refresh fails keeps its
  // earlier status.
  return useMemo(
    () => new Map(results.flatMap(({ data }) => (data ? [data as StatusEntry] : []))),
    [results],
  );
}
