/*
 * Wraps the query for a workspace's commits and turns its data into plain fields. An answer of
 * null is told apart from none yet: null sets `isUnsupported`, undefined doesn't, and `commits` is
 * empty for both.
 */
import { useQuery } from "@tanstack/react-query";
import type { GitCommit } from "#/api/git/agent-server-git-service.ts";
import { CONFIG_CACHE_OPTIONS, WORKSPACE_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import { useGitWorkspace } from "./use-git-workspace.ts";

/**
 * One list for all renders, so that effects and memos that depend on `commits` don't run again
 * while there is no data.
 */
const NO_COMMITS: readonly GitCommit[] = [];

/** The latest commits in the open conversation's workspace. */
export function useGitCommits() {
  const { ask, scope, isReady } = useGitWorkspace();
  const { data, isLoading, isFetching, isSuccess, isError, error, refetch } = useQuery({
    ...QUIET_QUERY_OPTIONS,
    ...CONFIG_CACHE_OPTIONS,
    queryKey: [...WORKSPACE_QUERY_KEYS.commits, ...scope],
    queryFn: () =>
      ask((git, conversation, directory) => git.getGitCommits(conversation, directory)),
    enabled: isReady,
    refetchOnMount: "always",
  });
  return {
    commits: data?.commits ?? NO_COMMITS,
    /** There are more than these. */
    hasMore: data?.hasMore ?? false,
    /** The server is too old to tell. */
    isUnsupported: data === null,
    isLoading,
    isFetching,
    isSuccess,
    isError,
    error,
    refetch,
  };
}
