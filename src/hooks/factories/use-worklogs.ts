/*
 * Reads the worklogs of a factory and the entries of one of them, with a timer on the list alone.
 * A worklog taken from the polled list is handed to `useWorklogEntries`, which fetches its entries
 * again once the list shows other counts or another last time for it. If nobody polls the list,
 * entries that are on the screen stay as they are. Backend, organization and connection revision
 * are part of both keys, so a change of one of them leads to a cache entry of its own.
 */
import { useInfiniteQuery, useQuery } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import { WorklogService } from "#/api/cloud/worklog-service.api.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { WORKLOGS_QUERY_KEY } from "#/hooks/query-keys.ts";
import type { Worklog } from "#/types/worklog.ts";
import { useFactoriesSupport } from "./use-factories.ts";

const POLL_MS = 5000;
const POLL_AFTER_FAILURE_MS = 30_000;

/** Their page says itself what is wrong, and asks again soon enough. */
const OPTIONS = { retry: false, meta: { disableToast: true } };

export function useWorklogsSupport() {
  const { isLoading, isSupported } = useFactoriesSupport();
  const { backend } = useActiveBackend();
  return { isLoading, isSupported: isSupported && backend.kind === "cloud" };
}

export function useWorklogs(factoryId: string) {
  const active = useActiveBackend();
  const { backend, orgId } = active;
  return useQuery({
    ...OPTIONS,
    queryKey: [
      ...WORKLOGS_QUERY_KEY,
      "list",
      backend.id,
      orgId,
      factoryId,
      backend.connectionRevision ?? 0,
    ],
    queryFn: () => connect(active, WorklogService).listWorklogs(factoryId),
    enabled: orgId !== null && factoryId !== "",
    staleTime: 0,
    // One failure slows the polling from 5 to 30 seconds, and the next success brings back the 5.
    refetchInterval: ({ state }) => (state.status === "error" ? POLL_AFTER_FAILURE_MS : POLL_MS),
  });
}

/** Read again only when the list tells of something new. */
export function useWorklogEntries(factoryId: string, worklog: Worklog, includesJson: boolean) {
  const active = useActiveBackend();
  const { backend, orgId } = active;
  const query = useInfiniteQuery({
    ...OPTIONS,
    queryKey: [
      ...WORKLOGS_QUERY_KEY,
      "entries",
      backend.id,
      orgId,
      factoryId,
      worklog.slug,
      includesJson,
      backend.connectionRevision ?? 0,
    ],
    queryFn: ({ pageParam: before }) =>
      connect(active, WorklogService).listEntries(factoryId, worklog.slug, {
        before,
        contentType: includesJson ? undefined : "markdown",
      }),
    initialPageParam: undefined as string | undefined,
    // Only undefined ends the paging, so a false `has_more` and an empty cursor both have to
    // become that.
    getNextPageParam: ({ has_more, next_cursor }) => (has_more && next_cursor) || undefined,
    enabled: orgId !== null,
    staleTime: Infinity,
    // Nobody has followed the list since they were last shown.
    refetchOnMount: "always",
  });

  // Counts of 3 and 1 give "3,1," and then the time; a change in any of the three makes another
  // text.
  const signature = [worklog.entry_count, worklog.json_entry_count, worklog.last_entry_at].join();
  // Starts with the signature of the first render, since mounting fetches anyway and the effect
  // would ask a second time.
  const readSignature = useRef(signature);
  const { refetch } = query;
  useEffect(() => {
    if (readSignature.current === signature) return;
    readSignature.current = signature;
    void refetch();
  }, [signature, refetch]);
  return query;
}
