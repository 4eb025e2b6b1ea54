import { type UseQueryResult, useQueries, useQueryClient } from "@tanstack/react-query";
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

function addUp(results: UseQueryResult<LineTotals>[]) {
  const counts = results.map(({ data }) => data ?? NOTHING);
  return {
    additions: counts.reduce((sum, { additions }) => sum + additions, 0),
    deletions: counts.reduce((sum, { deletions }) => sum + deletions, 0),
    isLoading: results.some(({ isLoading }) => isLoading),
  };
}

/**
 * How many lines have changed in the open conversation's workspace since the last commit. Each file is
 * counted by itself, and again when it may have changed: see `useWorkspaceQueryRefresh`.
 */
export function useConversationOverviewDiffStats() {
  const client = useQueryClient();
  const { ask, scope, isReady } = useGitWorkspace();
  const { data: changes, isLoading, isSuccess, isError } = useGitChanges();
  const totals = useQueries({
    queries: changes
      .filter(({ status, path }) => status !== "D" && path !== "")
      .map(getChangedFile)
      .map((file) => ({
        ...QUIET_QUERY_OPTIONS,
        queryKey: [...QUERY_KEY, ...scope, file],
        queryFn: ({ signal }: { signal: AbortSignal }) =>
          runInTurn(client, QUERY_KEY, signal, async () => {
            const diff = await ask((git, conversation, directory) =>
              git.getGitChangeDiff(conversation, `${directory}/${file}`),
            );
            return diff ? countDiffLines(diff) : NOTHING;
          }),
        enabled: isReady && isSuccess,
        refetchOnWindowFocus: false,
      })),
    combine: addUp,
  });
  return {
    ...totals,
    changeCount: changes.length,
    isLoading: isLoading || totals.isLoading,
    isError,
  };
}
