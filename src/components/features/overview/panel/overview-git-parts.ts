/*
 * Gives each git part of the overview its label and icon.
 */
import {
  FileDiff,
  FolderGit2,
  GitBranch,
  GitCommitHorizontal,
  GitPullRequest,
  type LucideIcon,
} from "lucide-react";
import { I18nKey } from "#/i18n/declaration.ts";
import type { ConversationOverviewGitPart } from "#/utils/conversations/conversation-local-storage.ts";

/**
 * The Record type demands an entry for every part, so a new one won't compile until it is added
 * here. Labels are translation keys, and whoever shows them must translate them.
 */
export const OVERVIEW_GIT_PARTS: Record<
  ConversationOverviewGitPart,
  { label: I18nKey; Icon: LucideIcon }
> = {
  changes: { label: I18nKey.COMMON$CHANGES, Icon: FileDiff },
  repository: { label: I18nKey.CONVERSATION$REPOSITORY, Icon: FolderGit2 },
  branch: { label: I18nKey.CONVERSATION$BRANCH, Icon: GitBranch },
  commits: { label: I18nKey.DIFF_VIEWER$COMMITS, Icon: GitCommitHorizontal },
  pull_requests: { label: I18nKey.CONVERSATION$OVERVIEW_PULL_REQUESTS, Icon: GitPullRequest },
};
