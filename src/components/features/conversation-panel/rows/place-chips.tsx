/*
 * Draws the chips that tell where a conversation works. PlaceChips prefers the repository, with
 * its branch if there is one. Without a repository it hands the working directory to
 * WorkspaceFolderChip, which falls back to NoRepositoryChip when the path yields no name.
 */
import { Folder, GitBranch } from "lucide-react";
import { useTranslation } from "react-i18next";
import { GitProviderIcon } from "#/components/shared/git-provider-icon.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { GitRepoIcon } from "#/icons/git-repo-icon.tsx";
import { getPathBasename } from "#/utils/conversations/workspace-paths.ts";
import type { ConversationCardProps } from "./conversation-card-props.ts";
import { MetadataChip } from "./metadata-chip.tsx";

function NoRepositoryChip() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <MetadataChip icon={<GitRepoIcon aria-hidden />} label={t(I18nKey.COMMON$NO_REPOSITORY)} />
  );
}

function WorkspaceFolderChip({ workingDir }: { workingDir: string }) {
  // Two folders can share a base name, so the whole path stays in the title.
  const label = getPathBasename(workingDir);
  // An absent working directory arrives here as an empty string, and a chip with an empty label
  // would be an icon alone.
  if (!label) return <NoRepositoryChip />;
  return <MetadataChip icon={<Folder aria-hidden />} label={label} title={workingDir} />;
}

/** Where a conversation works: a repository and its branch, or else a folder. */
export function PlaceChips({
  selectedRepository,
  workspaceWorkingDir,
}: Pick<ConversationCardProps, "selectedRepository" | "workspaceWorkingDir">) {
  // The empty object lets a null or undefined repository come apart into undefined values instead
  // of throwing, so one check covers a missing object and an empty name.
  const { selected_repository, selected_branch, git_provider } = selectedRepository ?? {};
  if (!selected_repository) return <WorkspaceFolderChip workingDir={workspaceWorkingDir ?? ""} />;
  return (
    <>
      <MetadataChip
        icon={<GitProviderIcon gitProvider={git_provider} />}
        label={selected_repository}
        title={selected_repository}
        // A long branch leaves it half of the line.
        className="max-w-1/2 shrink-0"
      />
      {selected_branch && (
        <MetadataChip
          icon={<GitBranch aria-hidden />}
          label={selected_branch}
          title={selected_branch}
        />
      )}
    </>
  );
}
