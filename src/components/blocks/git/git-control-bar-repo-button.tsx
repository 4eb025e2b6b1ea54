/*
 * Renders one pill in one of three roles. With a repository and its provider it gets the address
 * of the repository's page; with only a name it shows that name; with neither it invites the user
 * to connect a repository. The click handler and the disabled state reach the pill only in the
 * last two roles.
 */
import { FolderOpen } from "lucide-react";
import { useTranslation } from "react-i18next";
import { GitProviderIcon } from "#/components/shared/git-provider-icon.tsx";
import { useSavedGitHost } from "#/hooks/git/use-git-provider-host.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { GitRepoIcon } from "#/icons/git-repo-icon.tsx";
import { buildRepositoryWebUrl } from "#/utils/git/repository-paths.ts";
import { GitPill } from "./git-pill.tsx";

export type GitControlBarRepoButtonProps = {
  /** The full name. */
  selectedRepository?: string | null;
  gitProvider?: string | null;
  workspaceName?: string | null;
  workspacePath?: string | null;
  /** Absent: the one that the settings know for the git host. */
  providerHost?: string | null;
  disabled?: boolean;
  /**
   * Not used when both repository and provider are given.
   */
  onClick?: () => void;
};

/** Names the repository or folder in which a conversation works, or offers to choose one. */
export function GitControlBarRepoButton({
  selectedRepository,
  gitProvider,
  workspaceName,
  workspacePath,
  providerHost,
  disabled = false,
  onClick,
}: GitControlBarRepoButtonProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const savedHost = useSavedGitHost(gitProvider);
  // Null counts as an answer and isn't replaced by the saved host.
  const host = providerHost === undefined ? savedHost : providerHost;
  // An empty repository name falls through to the workspace's name.
  const label = selectedRepository || workspaceName;
  const testId = "git-control-bar-repo-button";

  if (selectedRepository && gitProvider) {
    return (
      <GitPill
        testId={testId}
        icon={<GitProviderIcon gitProvider={gitProvider} />}
        label={selectedRepository}
        href={buildRepositoryWebUrl(gitProvider, selectedRepository, host)}
      />
    );
  }
  // A repository without a provider ends up here too, as no address can be built for it.
  return (
    <GitPill
      testId={testId}
      icon={label ? <GitRepoIcon className="size-4" /> : <FolderOpen size={16} aria-hidden />}
      label={label || t(I18nKey.COMMON$CONNECT_REPO)}
      title={workspacePath ?? undefined}
      onClick={onClick}
      disabled={disabled}
    />
  );
}
