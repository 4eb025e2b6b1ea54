/*
 * Reads the default branch of a single repository, once the caller enables it and both repository
 * and provider are given.
 */
import { useQuery } from "@tanstack/react-query";
import { connect } from "#/api/connect.ts";
import { GitRepositoryService } from "#/api/git/git-repository-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import { getGitQueryScope } from "./git-query-scope.ts";
import type { RepositorySource } from "./use-repository-branches.ts";

export function useRepositoryDefaultBranch(
  { repository, provider, gitProviderId = null }: RepositorySource,
  { enabled }: { enabled: boolean },
) {
  const active = useActiveBackend();
  const scope = getGitQueryScope(active);
  // The key begins like that of the branch list, so invalidating by "repository" and the name
  // reaches both.
  return useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: ["repository", repository, "default-branch", provider, gitProviderId, ...scope],
    // The fallback for a missing repository is there for the type; `enabled` keeps the query from
    // starting in that case.
    queryFn: () =>
      connect(active, GitRepositoryService).getRepositoryDefaultBranch({
        repository: repository ?? "",
        provider,
        gitProviderId,
      }),
    enabled: enabled && Boolean(repository) && Boolean(provider),
  });
}
