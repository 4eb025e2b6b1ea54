/*
 * Lists repositories as one endless query. Where the provider works by installations, it walks
 * through all pages of the first, then those of the second, and so on; otherwise there is a single
 * run of pages. The installations are fetched beforehand and are part of the query key, so a
 * changed list starts a new walk. While the list is short an effect asks for further pages by
 * itself; after that the caller does so through `onLoadMore`.
 */
import { useInfiniteQuery } from "@tanstack/react-query";
import { useEffect, useMemo } from "react";
import { connect } from "#/api/connect.ts";
import { GitRepositoryService } from "#/api/git/git-repository-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONFIG_CACHE_OPTIONS } from "#/hooks/query-keys.ts";
import { useUserProviders } from "#/hooks/settings/use-user-providers.ts";
import { usesProviderInstallations } from "#/utils/git/git-provider.ts";
import { getGitQueryScope } from "./git-query-scope.ts";
import { useAppInstallations } from "./use-app-installations.ts";

const PAGE_SIZE = 30;
/** So many fill a list, which can then be scrolled for more. */
const MIN_LISTED = 10;
/** Some owners have no repositories, but a cloud could go on for ever with empty pages. */
const MAX_PAGES_UNASKED = 20;

/** Where the next page begins. Without installations, theirs is always the first place. */
type PageStart = { installation: number; pageId: string | null };

type GitRepositoriesOptions = {
  provider: string | null;
  gitProviderId?: number | null | undefined;
  enabled?: boolean;
};

/** The user's repositories at a git host, page by page, one installation after the other. */
export function useGitRepositories({
  provider,
  gitProviderId = null,
  enabled = true,
}: GitRepositoriesOptions) {
  const active = useActiveBackend();
  const { providers } = useUserProviders();
  // An account id is enough by itself; without one the user needs at least one provider.
  const isConnected = enabled && (gitProviderId !== null || providers.length > 0);
  const installationsQuery = useAppInstallations(provider, { enabled: isConnected, gitProviderId });
  const installations = installationsQuery.data;
  // GitHub also lists what the user can reach without any installation.
  const isByInstallation =
    usesProviderInstallations(provider, active.backend.kind) &&
    !(provider === "github" && installations?.length === 0);

  const query = useInfiniteQuery({
    ...CONFIG_CACHE_OPTIONS,
    queryKey: [
      "repositories",
      provider,
      gitProviderId,
      isByInstallation ? installations : null,
      ...getGitQueryScope(active),
    ],
    // `pageParam.installation` is an index into `installations`. The same list is in the key, so
    // an index is never used with a list other than the one it was counted in.
    queryFn: ({ pageParam }) =>
      connect(active, GitRepositoryService).searchGitRepositories({
        provider,
        gitProviderId,
        limit: PAGE_SIZE,
        pageId: pageParam.pageId,
        ...(isByInstallation && { installationId: installations?.[pageParam.installation] }),
      }),
    initialPageParam: { installation: 0, pageId: null } as PageStart,
    // With two installations, the first of two pages: {0, null} brings the id "2" and leads to {0,
    // "2"}. That page has no next id, so {1, null} follows. After the second installation's last
    // page 1 + 1 < 2 is false, and undefined ends the walk.
    getNextPageParam: ({ next_page_id }, _pages, { installation }): PageStart | undefined => {
      if (next_page_id) return { installation, pageId: next_page_id };
      const hasMore = isByInstallation && installation + 1 < (installations?.length ?? 0);
      return hasMore ? { installation: installation + 1, pageId: null } : undefined;
    },
    enabled:
      isConnected && Boolean(provider) && (!isByInstallation || Boolean(installations?.length)),
    refetchOnWindowFocus: false,
  });
  const { data, hasNextPage, isFetchingNextPage, fetchNextPage } = query;
  const repositories = useMemo(() => data?.pages.flatMap(({ items }) => items) ?? [], [data]);

  // Pages with 2, 0 and 5 items make 7, so a fourth is fetched. Ten items or twenty pages put an
  // end to it.
  const isShort = repositories.length < MIN_LISTED && (data?.pages.length ?? 0) < MAX_PAGES_UNASKED;
  // Without the check for an error, a page that keeps failing would be asked for endlessly.
  const needsMore = enabled && isShort && hasNextPage && !isFetchingNextPage && !query.isError;
  // `needsMore` turns false while a page is on its way and true again if the list is still short.
  // That change is what runs the effect for the page after.
  useEffect(() => {
    if (needsMore) void fetchNextPage();
  }, [needsMore, fetchNextPage]);

  return {
    repositories,
    isLoading: query.isLoading || installationsQuery.isLoading,
    isError: query.isError || installationsQuery.isError,
    hasNextPage,
    isFetchingNextPage,
    // By default a second `fetchNextPage` would cancel the one under way, so calls in the meantime
    // are ignored.
    onLoadMore: () => {
      if (hasNextPage && !isFetchingNextPage) void fetchNextPage();
    },
  };
}
