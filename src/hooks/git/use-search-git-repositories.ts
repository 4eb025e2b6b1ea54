/*
 * Searches repositories by text with a single request and returns the items of that one page. A
 * caller that needs more has to raise `limit`, since the id of a next page isn't passed on.
 */
import { useQuery } from "@tanstack/react-query";
import { connect } from "#/api/connect.ts";
import { GitRepositoryService } from "#/api/git/git-repository-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONFIG_CACHE_OPTIONS } from "#/hooks/query-keys.ts";
import { getGitQueryScope } from "./git-query-scope.ts";

type RepositoriesSearch = {
  /** Nothing is searched for while it is empty. */
  query: string;
  provider: string | null;
  gitProviderId?: number | null | undefined;
  /**
   * Part of the key, so a search for 10 doesn't answer one for 100.
   */
  limit?: number;
};

export function useSearchGitRepositories({
  query,
  provider,
  gitProviderId = null,
  limit = 100,
}: RepositoriesSearch) {
  const active = useActiveBackend();
  const scope = getGitQueryScope(active);
  // Each text has its own entry: after "ap" and "app", going back to "ap" can show the first
  // result from the cache.
  return useQuery({
    ...CONFIG_CACHE_OPTIONS,
    queryKey: ["repositories", "search", query, provider, limit, gitProviderId, ...scope],
    queryFn: async () => {
      const service = connect(active, GitRepositoryService);
      const search = { query, provider, limit, gitProviderId };
      return (await service.searchGitRepositories(search)).items;
    },
    enabled: query !== "" && Boolean(provider),
  });
}
