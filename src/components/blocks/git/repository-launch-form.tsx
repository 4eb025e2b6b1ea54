import { useId, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useGitProviderOptions } from "#/hooks/git/use-git-provider-options.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useHomeStore } from "#/stores/home-store.ts";
import type { GitBranch, GitRepository } from "#/types/git-repository.ts";
import type { RepositoryChoice } from "#/types/repository-choice.ts";
import {
  type GitProviderOption,
  isSameGitProviderOption,
} from "#/utils/git/git-provider-option.ts";
import { GitBranchDropdown } from "./git-branch-dropdown.tsx";
import { GitProviderDropdown } from "./git-provider-dropdown.tsx";
import { GitRepoDropdown } from "./git-repo-dropdown.tsx";

/** The only one, or the one that the user has chosen here before. */
function useChosenProvider(options: readonly GitProviderOption[]) {
  const provider = useHomeStore((state) => state.lastSelectedProvider);
  const gitProviderId = useHomeStore((state) => state.lastSelectedGitProviderId);
  if (options.length === 1) return options[0];
  const last = provider && { provider, gitProviderId, label: "" };
  return last ? options.find((option) => isSameGitProviderOption(option, last)) : undefined;
}

export function RepositoryLaunchForm({
  onConfirm,
}: {
  onConfirm: (choice: RepositoryChoice) => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const headingId = useId();
  const { options, isLoading } = useGitProviderOptions();
  const chosen = useChosenProvider(options);
  const [repository, setRepository] = useState<GitRepository | null>(null);
  const [branch, setBranch] = useState<GitBranch | null>(null);
  const source = {
    provider: chosen?.provider ?? null,
    gitProviderId: chosen?.gitProviderId ?? null,
  };

  function selectRepository(selected: GitRepository | null) {
    setRepository(selected);
    setBranch(null);
  }

  function confirm() {
    if (!repository || !branch || !chosen) return;
    useHomeStore.getState().addRecentRepository(repository);
    onConfirm({ repository, branch, provider: chosen.provider });
  }

  return (
    <div role="group" aria-labelledby={headingId} className="flex flex-col gap-3">
      <span id={headingId} className="text-sm">
        {t(I18nKey.HOME$SELECT_OR_INSERT_URL)}
      </span>
      {options.length > 1 && (
        <GitProviderDropdown
          options={options}
          value={chosen ?? null}
          onChange={(option) => {
            if (!option) return;
            useHomeStore.getState().setLastSelectedProvider(option.provider, option.gitProviderId);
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
      <BrandButton
        type="button"
        variant="primary"
        className="w-full"
        isDisabled={!repository || !branch || !chosen || isLoading}
        onClick={confirm}
      >
        {t(I18nKey.BUTTON$CONFIRM)}
      </BrandButton>
    </div>
  );
}
