/*
 * Renders a pill with the name of the branch, which links to the branch's page at the git host
 * when branch, repository and provider are all known. Without one of them the pill is plain text,
 * and without a branch it says that there is none.
 */
import { useTranslation } from "react-i18next";
import { useSavedGitHost } from "#/hooks/git/use-git-provider-host.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgBranchPlus } from "#/icons/branch-plus.tsx";
import { getBranchUrl } from "#/utils/git/git-web-urls.ts";
import { GitPill } from "./git-pill.tsx";

export type GitControlBarBranchButtonProps = {
  selectedBranch?: string | null;
  /** The full name. */
  selectedRepository?: string | null;
  gitProvider?: string | null;
  /** Absent: the one that the settings know for the git host. */
  providerHost?: string | null;
};

/** Names the branch on which a conversation works. */
export function GitControlBarBranchButton({
  selectedBranch,
  selectedRepository,
  gitProvider,
  providerHost,
}: GitControlBarBranchButtonProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const savedHost = useSavedGitHost(gitProvider);
  // Only undefined falls back to the saved host; null is passed on as it is.
  const host = providerHost === undefined ? savedHost : providerHost;
  // The empty string becomes undefined below, so the pill gets no link.
  const address =
    selectedBranch && selectedRepository && gitProvider
      ? getBranchUrl(gitProvider, selectedRepository, selectedBranch, host)
      : "";
  return (
    <GitPill
      testId="git-control-bar-branch-button"
      icon={<SvgBranchPlus className="size-4" aria-hidden />}
      label={selectedBranch || t(I18nKey.COMMON$NO_BRANCH)}
      href={address || undefined}
    />
  );
}
