/*
 * Fetches the changed files of one commit through React Query, once the caller enables it and the
 * workspace is ready.
 */
import { useQuery } from "@tanstack/react-query";
import type { GitWorkspace } from "#/hooks/git/use-git-workspace.ts";
import { CONFIG_CACHE_OPTIONS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

/** The files that a commit changed. */
export function useCommitChanges(
  { ask, scope, isReady }: GitWorkspace,
  sha: string,
  isEnabled: boolean,
) {
  // A sha names content that can't change, so the answer never goes stale. The scope in the key
  // keeps workspaces apart.
  return useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: ["commit_changes", ...scope, sha],
    queryFn: () =>
      ask((git, conversation, directory) => git.getCommitChanges(conversation, directory, sha)),
    enabled: isEnabled && isReady,
    staleTime: Infinity,
    gcTime: CONFIG_CACHE_OPTIONS.gcTime,
  });
}
