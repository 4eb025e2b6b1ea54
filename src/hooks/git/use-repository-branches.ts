/*
 * Loads a repository's branches as an endless query and joins its pages into one list. Another
 * repository, account, provider or search text changes the key and so begins again at the first
 * page. Without a repository or provider nothing is fetched.
 */
import { useInfiniteQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { connect } from "#/api/connect.ts";
import { GitRepositoryService } from "#/api/git/git-repository-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONFIG_CACHE_OPTIONS } from "#/hooks/query-keys.ts";
import { getGitQueryScope } from "./git-query-scope.ts";

export type RepositorySource = {
  /** The full name. */
  repository: string | null;
  provider: string | null;
  /**
   * Leaving this out is the same as null, which the hook puts in its place, so both share a cache
   * entry.
   */
  gitProviderId?: number | null | undefined;
};

/** The branches whose name contains the query, page by page; all of them without one. */
export function useRepositoryBranches(
  { repository, provider, gitProviderId = null }: RepositorySource,
  { query = "", enabled = true } = {},
) {
  const active = useActiveBackend();
  const scope = getGitQueryScope(active);
  const { data, isLoading, isError, hasNextPage, isFetchingNextPage, fetchNextPage } =
    useInfiniteQuery({
      ...CONFIG_CACHE_OPTIONS,
      queryKey: ["repository", repository, "branches", query, provider, gitProviderId, ...scope],
      // The first page is asked for with null, each later one with the id that the page before it
      // gave.
      queryFn: ({ pageParam: pageId }) =>
        connect(active, GitRepositoryService).searchRepositoryBranches({
          repository: repository ?? "",
          provider,
          gitProviderId,
          query,
          pageId,
        }),
      initialPageParam: null as string | null,
      // Null ends the list: React Query then sets `hasNextPage` to false.
      getNextPageParam: (page) => page.next_page_id,
      enabled: enabled && Boolean(repository) && Boolean(provider),
    });
  // `isLoading` is also true while a further page is on its way, not just for the first.
  return {
    /** Undefined until the first ones have arrived. */
    branches: useMemo(() => data?.pages.flatMap(({ items }) => items), [data]),
    isLoading: isLoading || isFetchingNextPage,
    isError,
    // Does nothing at the end of the list or while a page is still coming.
    onLoadMore: () => {
      if (hasNextPage && !isFetchingNextPage) void fetchNextPage();
    },
  };
}
