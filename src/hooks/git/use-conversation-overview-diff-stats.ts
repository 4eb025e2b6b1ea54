/*
 * Adds up the changed lines of a workspace from one query per file. `useGitChanges` gives the
 * files, each query waits its turn in `runInTurn` before it fetches and counts a diff, and `addUp`
 * joins the results. The last settled sum is kept in state together with its workspace, to be
 * shown while counts are missing.
 */
import {
  type QueryKey,
  type UseQueryResult,
  useQueries,
  useQueryClient,
} from "@tanstack/react-query";
import { useState } from "react";
import { WORKSPACE_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import type { LineTotals } from "#/utils/git/count-unified-diff-lines.ts";
import { getChangedFile } from "#/utils/git/get-changed-file.ts";
import { countDiffLines } from "./count-diff-lines.ts";
import { runInTurn } from "./run-in-turn.ts";
import { useGitChanges } from "./use-git-changes.ts";
import { useGitWorkspace } from "./use-git-workspace.ts";

const NOTHING: LineTotals = { additions: 0, deletions: 0 };
const QUERY_KEY = WORKSPACE_QUERY_KEYS.lineTotals;

/**
 * Stays outside the hook so that its identity never changes: `useQueries` can then return the same
 * object while the results are the same. The comparison with `last.totals` needs that, as a new
 * object at each render would set the state without end.
 */
function addUp(results: UseQueryResult<LineTotals>[]) {
  const counts = results.map(({ data }) => data ?? NOTHING);
  return {
    additions: counts.reduce((sum, { additions }) => sum + additions, 0),
    deletions: counts.reduce((sum, { deletions }) => sum + deletions, 0),
    isLoading: results.some(({ isLoading }) => isLoading),
    hasFailed: results.some(({ isError }) => isError),
  };
}

/**
 * How many lines have changed in the open conversation's workspace since the last commit. Each file is
 * counted by itself, and again when it may have changed: see `useWorkspaceQueryRefresh`.
 */
export function useConversationOverviewDiffStats() {
  const client = useQueryClient();
  const { ask, scope, isReady } = useGitWorkspace();
  const { data: changes, isLoading, isSuccess } = useGitChanges();
  // Deleted files are not counted here, though `changeCount` includes them.
  const totals = useQueries({
    queries: changes
      .filter(({ status, path }) => status !== "D" && path !== "")
      .map(getChangedFile)
      .map((file) => ({
        ...QUIET_QUERY_OPTIONS,
        queryKey: [...QUERY_KEY, ...scope, file],
        // A file without any figure goes ahead of those that are merely counted again.
        queryFn: ({ signal, queryKey }: { signal: AbortSignal; queryKey: QueryKey }) =>
          runInTurn(client, {
            queryKey: QUERY_KEY,
            signal,
            isUrgent: client.getQueryData(queryKey) === undefined,
            async ask() {
              // This is the `ask` of `useGitWorkspace`, not the method around it, whose name isn't
              // visible in its own body.
              const diff = await ask((git, conversation, directory) =>
                git.getGitChangeDiff(conversation, `${directory}/${file}`),
              );
              return diff ? countDiffLines(diff) : NOTHING;
            },
          }),
        enabled: isReady && isSuccess,
        refetchOnWindowFocus: false,
      })),
    combine: addUp,
  });

  // While a file is counted that has just been changed, the last figures are closer than none.
  const place = JSON.stringify(scope);
  const [last, setLast] = useState({ place, totals });
  const isSettled = isSuccess && !totals.isLoading;
  // Set during the render, which React then repeats at once; the comparison stops it after that.
  if (isSettled && (last.totals !== totals || last.place !== place)) setLast({ place, totals });
  const hasLast = last.place === place && last.totals.additions + last.totals.deletions > 0;
  // If a file with +10 −2 leaves the list just as another joins it, +10 −2 stays until the new one
  // is counted, instead of falling to zero. Sums of zero are not kept up this way, nor those of
  // another workspace.
  const shown = totals.isLoading && hasLast ? last.totals : totals;
  return {
    additions: shown.additions,
    deletions: shown.deletions,
    changeCount: changes.length,
    isLoading: isLoading || shown.isLoading,
    /** Else the figures may lack something, or all. */
    isComplete: isSuccess && !shown.hasFailed,
  };
}
