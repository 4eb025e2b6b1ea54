/*
 * Two hooks, for pull requests and for issues, run through one shared query. The name that each
 * passes begins the cache key and also selects the service method, so the two lists can't be mixed
 * up. An answer counts as fresh for a minute.
 */
import { useQuery } from "@tanstack/react-query";
import { connect } from "#/api/connect.ts";
import { GitProviderService } from "#/api/git/git-provider-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import { getGitQueryScope } from "./git-query-scope.ts";

type MaybeText = string | null | undefined;
/**
 * `as const` keeps the method names literal, without which the service couldn't be indexed by them
 * in a type-checked way.
 */
const LISTS = {
  "repository-pull-requests": "listPullRequests",
  "repository-issues": "listIssues",
} as const;

function useRepositoryList(
  key: keyof typeof LISTS,
  repository: MaybeText,
  provider: MaybeText,
  host: string | null,
  enabled: boolean,
) {
  const active = useActiveBackend();
  return useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: [key, provider, repository, host, ...getGitQueryScope(active)],
    queryFn: () =>
      connect(active, GitProviderService)[LISTS[key]](repository ?? "", provider ?? "", host),
    enabled: enabled && Boolean(repository) && Boolean(provider),
    staleTime: 60_000,
  });
}

/** The open pull or merge requests. Wait with `enabled` until the host is known. */
export const useRepositoryPullRequests = (
  repository: MaybeText,
  provider: MaybeText,
  host: string | null = null,
  enabled = true,
) => useRepositoryList("repository-pull-requests", repository, provider, host, enabled);

/**
 * Here, too, the host is part of the key: asking with null first and the real host later makes two
 * requests and two entries.
 */
export const useRepositoryIssues = (
  repository: MaybeText,
  provider: MaybeText,
  host: string | null = null,
  enabled = true,
) => useRepositoryList("repository-issues", repository, provider, host, enabled);
