/*
 * Fetches the diff of one file through React Query and caches it by whether it belongs to a commit
 * or to the working tree.
 */
import { useQuery } from "@tanstack/react-query";
import type { GitWorkspace } from "#/hooks/git/use-git-workspace.ts";
import { CONFIG_CACHE_OPTIONS, WORKSPACE_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

type FileDiffQuery = { file: string; commit?: string; isEnabled: boolean };

/** How a file was changed by the commit; without one, how it has changed since the last. */
export function useFileDiff(
  { ask, scope }: GitWorkspace,
  { file, commit, isEnabled }: FileDiffQuery,
) {
  // The diff of a commit is final and never goes stale. One of the working tree does, and its key
  // starts with the shared diffs key, under which all such entries can be matched together.
  return useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: commit
      ? ["commit_file_diff", ...scope, commit, file]
      : [...WORKSPACE_QUERY_KEYS.diffs, ...scope, file],
    queryFn: () =>
      ask((git, conversation, directory) =>
        git.getGitChangeDiff(conversation, `${directory}/${file}`, commit),
      ),
    enabled: isEnabled,
    staleTime: commit ? Infinity : CONFIG_CACHE_OPTIONS.staleTime,
    gcTime: CONFIG_CACHE_OPTIONS.gcTime,
  });
}
