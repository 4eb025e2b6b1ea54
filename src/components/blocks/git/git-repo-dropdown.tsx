/*
 * Offers the repositories of one provider account in two parts: recent ones from the home store,
 * then those of the backend. Typed text goes two ways: it filters at once what is already loaded,
 * and after a delay it is sent as a search, whose results then take the place of the list. A
 * pasted repository address is cut down to the full name and searched without the delay. The
 * choice is looked up by id in both parts and handed to the caller, which owns the value.
 */
import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { DropdownErrorMessage } from "#/components/shared/dropdown/dropdown-error-message.tsx";
import { Dropdown } from "#/components/shared/dropdown/dropdown.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useGitRepositories } from "#/hooks/git/use-git-repositories.ts";
import { useSearchGitRepositories } from "#/hooks/git/use-search-git-repositories.ts";
import { useDebouncedValue } from "#/hooks/page/use-debounced-value.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { GitRepoIcon } from "#/icons/git-repo-icon.tsx";
import { useHomeStore } from "#/stores/home-store.ts";
import type { GitRepository } from "#/types/git-repository.ts";
import { readRepositoryAddress } from "#/utils/git/read-repository-address.ts";
import { DropdownStartIcon } from "./dropdown-start-icon.tsx";

const SEARCH_DELAY_MS = 300;
/** An address names one repository; a few more may have names that begin alike. */
const ADDRESS_RESULTS = 3;

export type GitRepoDropdownProps = {
  provider: string | null;
  /**
   * Null stands for no particular account: recent repositories of the provider then count
   * whichever account they came from.
   */
  gitProviderId?: number | null;
  value: GitRepository | null;
  onChange: (repository: GitRepository | null) => void;
  placeholder?: string;
  disabled?: boolean;
};

const toDropdownOption = ({ id, full_name }: GitRepository) => ({ value: id, label: full_name });

/** Chooses a repository: a recent one, one of the list, or one that is searched by name or address. */
export function GitRepoDropdown({
  provider,
  gitProviderId = null,
  value,
  onChange,
  placeholder,
  disabled = false,
}: GitRepoDropdownProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [text, setText] = useState("");
  const typed = text.trim();
  const settled = useDebouncedValue(typed, SEARCH_DELAY_MS);
  // Nullish when the text is no address; then the text itself is searched.
  const addressed = readRepositoryAddress(typed);

  const source = { provider, gitProviderId };
  const list = useGitRepositories({ ...source, enabled: !disabled });
  const search = useSearchGitRepositories({
    ...source,
    query: addressed ?? (typed && settled),
    ...(addressed && { limit: ADDRESS_RESULTS }),
  });

  // Recent repositories are kept per scope, so those of another backend or organisation don't turn
  // up here.
  const scope = getBackendScopeKey(useActiveBackend());
  const recent = useHomeStore((state) => state.recentRepositories[scope]);
  const { recentMatches, otherMatches } = useMemo(() => {
    // An address has to be compared by its name, since no full name contains the whole link.
    const wanted = (addressed ?? typed).toLowerCase();
    const matches = ({ full_name }: GitRepository) => full_name.toLowerCase().includes(wanted);
    const recentMatches = (recent ?? []).filter(
      (repository) =>
        repository.git_provider === provider &&
        (gitProviderId === null || repository.git_provider_id === gitProviderId) &&
        matches(repository),
    );
    // A recent repository that the backend lists as well appears once, in the recent group.
    const recentIds = new Set(recentMatches.map(({ id }) => id));
    // While the search has no data, the loaded pages stand in, filtered by the same text.
    const otherMatches = (search.data ?? list.repositories).filter(
      (repository) => !recentIds.has(repository.id) && matches(repository),
    );
    return { recentMatches, otherMatches };
  }, [addressed, typed, recent, provider, gitProviderId, search.data, list.repositories]);
  const repositories = [...recentMatches, ...otherMatches];

  // The text is ahead of the search, as with "acme" typed and "ac" settled. Counting this as busy
  // keeps the menu from saying that nothing was found before the search has been asked.
  const isWaiting = typed !== "" && !addressed && typed !== settled;
  const isBusy = list.isLoading || list.isFetchingNextPage || search.isLoading || isWaiting;
  const emptyMessage = isBusy
    ? t(I18nKey.HOME$LOADING_REPOSITORIES)
    : t(typed ? I18nKey.HOME$NO_REPOSITORY_FOUND : I18nKey.COMMON$NO_REPOSITORY);

  return (
    <div>
      <Dropdown
        testId="git-repo-dropdown"
        options={[
          ...recentMatches.map((repository) => ({
            ...toDropdownOption(repository),
            group: t(I18nKey.COMMON$MOST_RECENT),
          })),
          ...otherMatches.map(toDropdownOption),
        ]}
        value={value && toDropdownOption(value)}
        onChange={(chosen) => {
          const repository = repositories.find(({ id }) => id === chosen?.value);
          // The id of the account chosen here replaces the repository's own, so the caller gets a
          // number or null in any case.
          onChange(repository ? { ...repository, git_provider_id: gitProviderId } : null);
        }}
        onQueryChange={setText}
        onNearEnd={typed ? undefined : list.onLoadMore}
        startContent={
          <DropdownStartIcon isBusy={isBusy} icon={<GitRepoIcon className="size-4" />} />
        }
        placeholder={
          value?.full_name ?? placeholder ?? t(I18nKey.COMMON$SEARCH_REPOSITORIES_PLACEHOLDER)
        }
        ariaLabel={t(I18nKey.CONVERSATION$REPOSITORY)}
        emptyMessage={emptyMessage}
        disabled={disabled}
        clearable
        matchTriggerWidth
      />
      {list.isError && <DropdownErrorMessage />}
    </div>
  );
}
