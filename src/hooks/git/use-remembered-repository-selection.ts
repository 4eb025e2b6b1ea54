/*
 * Brings back the last repository choice from the home store and drops it once it is known to be
 * gone. The stored value is checked for its shape, then its account is looked for among the
 * provider options, and only if that is offered is the git host asked for the branch. A clear no
 * at any of these steps clears the stored entry, while loading and failures leave it.
 */
import { useQuery } from "@tanstack/react-query";
import { useEffect, useMemo } from "react";
import * as z from "zod/mini";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { connect } from "#/api/connect.ts";
import { GitRepositoryService } from "#/api/git/git-repository-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import { useHomeStore } from "#/stores/home-store.ts";
import type { RepositoryChoice } from "#/types/repository-choice.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { getGitQueryScope } from "./git-query-scope.ts";
import { useGitProviderOptions } from "./use-git-provider-options.ts";

/**
 * Lists what is read below without a fallback. Further keys don't make the check fail, so a full
 * repository passes.
 */
const StoredChoice = z.object({
  repository: z.object({ full_name: z.string() }),
  branch: z.object({ name: z.string() }),
  provider: z.string(),
});
const isRepositoryChoice = (stored: unknown): stored is RepositoryChoice =>
  StoredChoice.safeParse(stored).success;

const BRANCH_PAGE_SIZE = 100;

/** False only when the git host has clearly said so. A failure says nothing. */
async function hasBranch(
  service: Pick<typeof GitRepositoryService, "searchRepositoryBranches">,
  { repository, branch, provider }: RepositoryChoice,
): Promise<boolean> {
  try {
    // Searching for `fix` may bring a full page from `fix-001` to `fix-100`. If another page
    // follows, the branch counts as there; if none does, it is gone.
    const { items, next_page_id } = await service.searchRepositoryBranches({
      repository: repository.full_name,
      provider,
      query: branch.name,
      limit: BRANCH_PAGE_SIZE,
      gitProviderId: repository.git_provider_id,
    });
    // Many longer names can stand before it.
    return items.some(({ name }) => name === branch.name) || next_page_id !== null;
  } catch (error) {
    // No repository means no branch. Other errors are thrown on, so that the query fails and
    // doesn't hold a false that would clear the choice.
    if (isSdkHttpStatusError(error, 404)) return false;
    throw error;
  }
}

/**
 * The repository that the user has chosen last with the active account and organisation, as long as it
 * exists. While that isn't known, and when it can't be found out, it stays.
 */
export function useRememberedRepositorySelection(enabled: boolean) {
  const active = useActiveBackend();
  const scope = getBackendScopeKey(active);
  const stored = useHomeStore((state) => state.repositorySelections[scope]);
  const { setRepositorySelection, clearRepositorySelection } = useHomeStore.getState();
  // A malformed entry becomes null here while `stored` stays defined. `isGone` tells it by that
  // from having no entry.
  const remembered = useMemo(() => (isRepositoryChoice(stored) ? stored : null), [stored]);

  const { options, isLoading, isComplete } = useGitProviderOptions();
  // Options without an account have null as their id, so a missing id in the choice is made null
  // before comparing.
  const isOffered = options.some(
    ({ provider, gitProviderId }) =>
      provider === remembered?.provider &&
      gitProviderId === (remembered.repository.git_provider_id ?? null),
  );
  const branchCheck = useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: [
      "repository",
      remembered?.repository.full_name,
      "branches",
      "remembered-selection",
      remembered?.branch.name,
      remembered?.provider,
      remembered?.repository.git_provider_id ?? null,
      ...getGitQueryScope(active),
    ],
    queryFn: () => remembered && hasBranch(connect(active, GitRepositoryService), remembered),
    enabled: enabled && remembered !== null && isOffered,
  });

  // The account's absence counts only in a complete list, and the branch only if `data` is really
  // false: undefined means that nothing is known yet. Without a stored entry nothing can be gone.
  const isGone =
    enabled &&
    stored !== undefined &&
    (!remembered || (!isLoading && isComplete && !isOffered) || branchCheck.data === false);
  // Clearing makes `stored` undefined and so `isGone` false, which brings the effect to rest. The
  // selection is already null in the render before it runs.
  useEffect(() => {
    if (isGone) clearRepositorySelection(scope);
  }, [isGone, scope, clearRepositorySelection]);

  return {
    selection: enabled && !isGone ? remembered : null,
    set: (choice: RepositoryChoice) => setRepositorySelection(scope, choice),
    clear: () => clearRepositorySelection(scope),
  };
}
