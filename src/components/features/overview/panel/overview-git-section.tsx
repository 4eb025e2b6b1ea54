/*
 * Renders the pinned git rows that need a repository: the repository itself, its branch, the
 * commits and the pull requests. The first two link to the git host, the others open something
 * from the overview. The changes row is not among them, as the panel draws it even without a
 * repository.
 */
import { GitCommitHorizontal } from "lucide-react";
import { useTranslation } from "react-i18next";
import { GitProviderIcon } from "#/components/shared/git-provider-icon.tsx";
import { useConversationRepository } from "#/hooks/git/use-conversation-repository.ts";
import { useGitCommits } from "#/hooks/git/use-git-commits.ts";
import { useRepositoryPullRequests } from "#/hooks/git/use-repository-lists.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { formatNumber } from "#/i18n/format-number.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgBranchPlus } from "#/icons/branch-plus.tsx";
import { SvgPullRequest } from "#/icons/pull-request.tsx";
import { getBranchUrl } from "#/utils/git/git-web-urls.ts";
import { buildRepositoryWebUrl } from "#/utils/git/repository-paths.ts";
import { OverviewValueRow } from "./overview-value-row.tsx";
import { useOpenFromOverview } from "./use-open-from-overview.ts";
import type { OverviewPins } from "./use-overview-pins.ts";

const LOADING = "…";
/**
 * Also stands for a request that failed, so a reader can't tell from it that there are none.
 */
const UNKNOWN_OR_NONE = "-";

/**
 * A component of its own, so that the commits are asked for only while the row is pinned; a hook
 * couldn't be called conditionally in the section.
 */
function CommitsRow() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { commits, hasMore, isLoading } = useGitCommits();
  const open = useOpenFromOverview();
  // With 50 commits loaded and more to come this gives "50+". The value below uses it only after
  // loading and when there is at least one commit.
  const count = formatNumber(commits.length) + (hasMore ? "+" : "");
  return (
    <OverviewValueRow
      icon={<GitCommitHorizontal className="size-4" />}
      label={t(I18nKey.DIFF_VIEWER$COMMITS)}
      value={isLoading ? LOADING : commits.length > 0 ? count : UNKNOWN_OR_NONE}
      onClick={open.commits}
    />
  );
}

function PullRequestsRow() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { repository, provider, host, isHostResolved } = useConversationRepository();
  // Takes the same arguments as the list in the drawer, so the count and the list describe the
  // same pull requests. The default of an empty array covers an error, where data may be
  // undefined.
  const { data = [], isPending } = useRepositoryPullRequests(
    repository,
    provider,
    host,
    isHostResolved,
  );
  const open = useOpenFromOverview();
  // An empty list and a failed request look alike here; the drawer's list has a separate notice
  // for each.
  const count = data.length > 0 ? formatNumber(data.length) : UNKNOWN_OR_NONE;
  return (
    <OverviewValueRow
      icon={<SvgPullRequest className="size-4" />}
      label={t(I18nKey.CONVERSATION$OVERVIEW_PULL_REQUESTS)}
      value={isPending ? LOADING : count}
      onClick={open.pull_requests}
    />
  );
}

/** The repository in which the conversation works, at its git host and in its folder. */
export function OverviewGitSection({ isGitPartPinned }: Pick<OverviewPins, "isGitPartPinned">) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { repository, provider, branch, host, isHostResolved } = useConversationRepository();
  // Follows the hooks, which must run on every render. It also narrows both values for the
  // addresses below, which take them as present.
  if (!repository || !provider) return null;
  // The addresses wait for isHostResolved, but the labels don't, so both rows are readable before
  // their links are ready. The branch row needs a known branch as well.
  return (
    <>
      {isGitPartPinned("repository") && (
        <OverviewValueRow
          icon={<GitProviderIcon gitProvider={provider} />}
          label={repository}
          href={isHostResolved ? buildRepositoryWebUrl(provider, repository, host) : ""}
        />
      )}
      {isGitPartPinned("branch") && (
        <OverviewValueRow
          icon={<SvgBranchPlus className="size-4" />}
          label={branch ?? t(I18nKey.CONVERSATION$OVERVIEW_NONE)}
          href={branch && isHostResolved ? getBranchUrl(provider, repository, branch, host) : ""}
        />
      )}
      {isGitPartPinned("commits") && <CommitsRow />}
      {isGitPartPinned("pull_requests") && <PullRequestsRow />}
    </>
  );
}
