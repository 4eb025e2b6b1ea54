/*
 * Offers the branches of one repository, with the default branch on top, and reports the choice to
 * the parent, which owns the selected branch. The outer component only gives the inner one a key
 * made of provider, account and repository. The inner one joins up to three queries: the paged
 * list, a search for the default branch if the loaded pages lack it, and a search for the typed
 * text. Once the default branch is found and nothing is selected, an effect selects it, unless the
 * user has cleared the field.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { DropdownErrorMessage } from "#/components/shared/dropdown/dropdown-error-message.tsx";
import { Dropdown } from "#/components/shared/dropdown/dropdown.tsx";
import { useRepositoryBranches } from "#/hooks/git/use-repository-branches.ts";
import { useRepositoryDefaultBranch } from "#/hooks/git/use-repository-default-branch.ts";
import { useDebouncedValue } from "#/hooks/page/use-debounced-value.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgBranchPlus } from "#/icons/branch-plus.tsx";
import type { GitBranch } from "#/types/git-repository.ts";
import { DropdownStartIcon } from "./dropdown-start-icon.tsx";

const SEARCH_DELAY_MS = 300;

export type GitBranchDropdownProps = {
  /** The full name. Whoever changes it takes the selected branch back. */
  repository: string | null;
  provider: string | null;
  gitProviderId?: number | null;
  selectedBranch: GitBranch | null;
  /** Asked for when the caller doesn't know it. */
  defaultBranch?: string | null;
  /**
   * Gets null when the field is cleared, and is also called without any user action once the
   * default branch is found.
   */
  onBranchSelect: (branch: GitBranch | null) => void;
  placeholder?: string;
  disabled?: boolean;
};

/** Chooses a branch, and at first the default one by itself. */
export function GitBranchDropdown(props: GitBranchDropdownProps) {
  // A change of any of the three remounts the inner component, so typed text and the cleared mark
  // don't pass from one repository to the next.
  const { provider, gitProviderId, repository } = props;
  return (
    <RepositoryBranchDropdown
      key={JSON.stringify([provider, gitProviderId, repository])}
      {...props}
    />
  );
}

function RepositoryBranchDropdown({
  repository,
  provider,
  gitProviderId = null,
  selectedBranch,
  defaultBranch,
  onBranchSelect,
  placeholder,
  disabled = false,
}: GitBranchDropdownProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [text, setText] = useState("");
  // Without this mark, clearing would leave nothing selected and the default branch would be
  // chosen again at once.
  const [isCleared, setIsCleared] = useState(false);
  const typed = text.trim();
  const settled = useDebouncedValue(typed, SEARCH_DELAY_MS);

  const source = { repository, provider, gitProviderId };
  const known = useRepositoryDefaultBranch(source, { enabled: !defaultBranch });
  const defaultName = defaultBranch || known.data;
  const list = useRepositoryBranches(source);
  const isDefault = ({ name }: GitBranch) => name === defaultName;
  const listedDefault = list.branches?.find(isDefault);
  // It may stand on a page that nobody has scrolled to yet.
  const defaultSearch = useRepositoryBranches(source, {
    query: defaultName ?? "",
    enabled: Boolean(defaultName) && Boolean(list.branches?.length) && !listedDefault,
  });
  // The search may return other names that merely contain the wanted one, so its results too are
  // checked for the exact name.
  const foundDefault = listedDefault ?? defaultSearch.branches?.find(isDefault);

  // Emptying the field ends the search at once, without the delay: typed "" gives "" whatever has
  // settled.
  const query = typed && settled;
  const search = useRepositoryBranches(source, { query, enabled: query !== "" });
  // Until the search has an answer the list stays in view, narrowed by the text below.
  const shown = query && search.branches ? search : list;
  // The default branch goes first and is dropped from the rest, so it isn't listed twice. All of
  // them must contain the typed text in any case: "A/69" keeps "a/69", and hides "main" even
  // though it is the default.
  const branches = [
    ...(foundDefault ? [foundDefault] : []),
    ...(shown.branches ?? []).filter((branch) => !isDefault(branch)),
  ].filter(({ name }) => name.toLowerCase().includes(typed.toLowerCase()));

  // Reads the latest callback and branch when it runs, so the effect needn't run again whenever
  // the parent passes a new function.
  const selectDefault = useEffectEvent(() => onBranchSelect(foundDefault ?? null));
  const mayChoose = Boolean(foundDefault) && !selectedBranch && !isCleared;
  useEffect(() => {
    if (mayChoose) selectDefault();
  }, [mayChoose]);

  const isBusy = [list, defaultSearch, search].some(({ isLoading }) => isLoading);
  return (
    <div>
      <Dropdown
        testId="git-branch-dropdown"
        options={branches.map(({ name }) => ({ value: name, label: name }))}
        value={selectedBranch && { value: selectedBranch.name, label: selectedBranch.name }}
        onChange={(chosen) => {
          // Choosing a branch lifts the mark again.
          setIsCleared(!chosen);
          onBranchSelect(branches.find(({ name }) => name === chosen?.value) ?? null);
        }}
        onQueryChange={setText}
        onNearEnd={shown.onLoadMore}
        startContent={
          <DropdownStartIcon
            isBusy={isBusy}
            icon={<SvgBranchPlus className="size-4" aria-hidden />}
          />
        }
        placeholder={
          selectedBranch?.name ?? placeholder ?? t(I18nKey.COMMON$SELECT_BRANCH_PLACEHOLDER)
        }
        ariaLabel={t(I18nKey.CONVERSATION$BRANCH)}
        emptyMessage={
          isBusy ? t(I18nKey.HOME$LOADING) : typed ? "No branches found" : "No branches available"
        }
        disabled={disabled || !repository}
        clearable
        matchTriggerWidth
      />
      {list.isError && <DropdownErrorMessage />}
    </div>
  );
}
