/*
 * Lets the user pick a git account, a repository and a branch, and hands them to the caller as one
 * choice. The account and the repository feed the fields below them, so a new account empties both
 * repository and branch, and a new repository empties the branch. The account comes from the home
 * store, which remembers it, or from a launch's proposal, which lives in component state.
 * Confirming first adds the repository to the recent ones of the active backend's scope and then
 * calls the caller.
 */
import { useId, useState } from "react";
import { useTranslation } from "react-i18next";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useGitProviderOptions } from "#/hooks/git/use-git-provider-options.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useHomeStore } from "#/stores/home-store.ts";
import type { GitBranch, GitRepository } from "#/types/git-repository.ts";
import type { RepositoryChoice } from "#/types/repository-choice.ts";
import {
  type GitAccount,
  type GitProviderOption,
  isSameGitProviderOption,
} from "#/utils/git/git-provider-option.ts";
import { GitBranchDropdown } from "./git-branch-dropdown.tsx";
import { GitProviderDropdown } from "./git-provider-dropdown.tsx";
import { GitRepoDropdown } from "./git-repo-dropdown.tsx";

/**
 * The only account, or the one that the user has chosen here before. Where a conversation proposes its
 * own, a choice counts for that conversation alone.
 */
function useChosenProvider(options: readonly GitProviderOption[], proposed?: GitAccount) {
  // The proposal is read on the first render only, so a later change of the prop has no effect
  // until the form is mounted anew.
  const [own, setOwn] = useState(proposed);
  const { lastSelectedProvider, lastSelectedGitProviderId, setLastSelectedProvider } =
    useHomeStore();
  const wanted = own ?? {
    provider: lastSelectedProvider ?? "",
    gitProviderId: lastSelectedGitProviderId,
  };
  // A sole option wins even if another account was wanted. Otherwise the exact account is looked
  // for, and then, for a proposal only, the first one of the same provider. With two options and a
  // proposed account whose id is in neither, the one that shares its provider is taken. Without a
  // proposal the second search finds nothing, and the user has to choose.
  const chosen =
    options.length === 1
      ? options[0]
      : (options.find((option) => isSameGitProviderOption(option, wanted)) ??
        options.find(({ provider }) => provider === own?.provider));
  // Once set, the own choice is only ever replaced by another, so a form with a proposal never
  // writes to the store.
  const choose = (option: GitProviderOption) =>
    own ? setOwn(option) : setLastSelectedProvider(option.provider, option.gitProviderId);
  return [chosen, choose] as const;
}

export type RepositoryLaunchFormProps = {
  onConfirm: (choice: RepositoryChoice) => void;
  /** For a choice that takes effect at once. The form says so, and offers the way back. */
  launch?: {
    /** Chosen until the user chooses another. */
    account: GitAccount;
    onCancel: () => void;
  };
};

export function RepositoryLaunchForm({ onConfirm, launch }: RepositoryLaunchFormProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const scope = getBackendScopeKey(useActiveBackend());
  const headingId = useId();
  const { options, isLoading, isComplete } = useGitProviderOptions();
  const [chosen, chooseProvider] = useChosenProvider(options, launch?.account);
  const [repository, setRepository] = useState<GitRepository | null>(null);
  const [branch, setBranch] = useState<GitBranch | null>(null);
  const source = {
    provider: chosen?.provider ?? null,
    gitProviderId: chosen?.gitProviderId ?? null,
  };

  // A branch means something only within its repository, so it goes with every new selection, also
  // when the selection is null.
  function selectRepository(selected: GitRepository | null) {
    setRepository(selected);
    setBranch(null);
  }

  function confirm() {
    // The button is disabled in these cases too. The check also narrows the types, so that the
    // choice below holds no null.
    if (!repository || !branch || !chosen) return;
    // Reads the store without subscribing, as nothing drawn here depends on the recent
    // repositories.
    useHomeStore.getState().addRecentRepository(scope, repository);
    onConfirm({ repository, branch, provider: chosen.provider });
  }

  return (
    <div role="group" aria-labelledby={headingId} className="flex flex-col gap-3">
      <span id={headingId} className="text-sm">
        {t(launch ? I18nKey.CONVERSATION$SELECT_OR_INSERT_LINK : I18nKey.HOME$SELECT_OR_INSERT_URL)}
      </span>
      {isComplete && options.length === 0 && (
        <p role="status" className="text-muted text-sm">
          {t(I18nKey.ONBOARDING$SETUP_GUIDE_TOUR_GIT_PICK_TITLE)}
        </p>
      )}
      {options.length > 1 && (
        <GitProviderDropdown
          options={options}
          value={chosen ?? null}
          onChange={(option) => {
            // A cleared selection is ignored, and the account stays as it was.
            if (!option) return;
            chooseProvider(option);
            // The repository belongs to the account just left. This call empties the branch as
            // well.
            selectRepository(null);
          }}
          disabled={isLoading}
        />
      )}
      <GitRepoDropdown
        {...source}
        value={repository}
        onChange={selectRepository}
        placeholder="user/repo"
        disabled={!chosen || isLoading}
      />
      <GitBranchDropdown
        {...source}
        repository={repository?.full_name ?? null}
        defaultBranch={repository?.main_branch ?? null}
        selectedBranch={branch}
        onBranchSelect={setBranch}
        disabled={isLoading}
      />
      <div className="flex gap-2">
        {launch && (
          <BrandButton
            type="button"
            variant="secondary"
            className="flex-1"
            onClick={launch.onCancel}
          >
            {t(I18nKey.BUTTON$CANCEL)}
          </BrandButton>
        )}
        <BrandButton
          type="button"
          variant="primary"
          className="flex-1"
          isDisabled={!repository || !branch || !chosen || isLoading}
          onClick={confirm}
        >
          {t(launch ? I18nKey.BUTTON$LAUNCH : I18nKey.BUTTON$CONFIRM)}
        </BrandButton>
      </div>
    </div>
  );
}
