/*
 * Lists a project's pull requests in groups by state, each row a link with its title, its opener
 * and the result of its checks. The pull requests come in from the parent, while their statuses
 * are looked up here and joined to them by key. Each group picks its members from the same
 * reversed list, so a change of status moves a row to another group on the next render. Until the
 * parent has data, a loading text stands in place of the groups.
 */
import type { PullRequestStatus } from "@velquin/agent-server-client";
import { GitMerge, GitPullRequest, GitPullRequestClosed, type LucideIcon } from "lucide-react";
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { ProjectPanelGroup } from "#/components/blocks/projects/project-panel-group.tsx";
import { usePullRequestStatuses } from "#/hooks/git/use-pull-request-statuses.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { pullRequestAddress } from "#/utils/projects/pull-request-address.ts";
import type { ProjectPullRequest } from "./collect-pull-requests.ts";
import { PullRequestChecksIcon } from "./pull-request-checks-icon.tsx";

type PullRequestGroup = {
  /**
   * `unknown` comes on top of the states a status can have, for pull requests that have no status
   * at all.
   */
  state: PullRequestStatus["state"] | "unknown";
  label: I18nKey;
  Icon: LucideIcon;
  iconClassName: string;
};

/**
 * The order here is the order on screen. A state without an entry would make its pull requests
 * vanish from the view, since each group takes only those of its own state.
 */
const GROUPS: readonly PullRequestGroup[] = [
  {
    state: "open",
    label: I18nKey.PROJECTS$PRS_OPEN,
    Icon: GitPullRequest,
    iconClassName: "text-status-success",
  },
  {
    state: "merged",
    label: I18nKey.PROJECTS$PRS_MERGED,
    Icon: GitMerge,
    iconClassName: "text-primary",
  },
  {
    state: "closed",
    label: I18nKey.PROJECTS$PRS_CLOSED,
    Icon: GitPullRequestClosed,
    iconClassName: "text-status-error",
  },
  {
    state: "unknown",
    label: I18nKey.PROJECTS$PRS_UNKNOWN,
    Icon: GitPullRequest,
    iconClassName: "text-muted",
  },
];

type PullRequestRowProps = {
  pullRequest: ProjectPullRequest;
  /**
   * Undefined when no status is found for the key. The row then falls back to the key as its title
   * and leaves out the checks icon.
   */
  status: PullRequestStatus | undefined;
  opener: string;
  group: PullRequestGroup;
};

function PullRequestRow({ pullRequest, status, opener, group }: PullRequestRowProps) {
  // With `||` instead of `??`, an empty title is replaced too, so the link doesn't end up without
  // text.
  const title = status?.title || pullRequest.key;
  return (
    <li>
      <a
        href={pullRequestAddress(pullRequest.reference, status)}
        target="_blank"
        rel="noopener noreferrer"
        title={title}
        className="hover:bg-interactive-hover-low flex items-center gap-2 rounded-lg px-2 py-1.5 -outline-offset-2"
      >
        <group.Icon className={cn("size-4 shrink-0", group.iconClassName)} aria-hidden />
        <span className="flex min-w-0 flex-1 flex-col items-start">
          <span dir="auto" className="text-contrast max-w-full truncate">
            {title}
          </span>
          <span className="text-muted max-w-full truncate text-xs">
            <bdi>{pullRequest.key}</bdi> · <bdi>{opener}</bdi>
          </span>
        </span>
        {status && <PullRequestChecksIcon checks={status.checks} />}
      </a>
    </li>
  );
}

type ProjectPullRequestsViewProps = {
  /** Undefined until the project's conversations are there. */
  pullRequests: readonly ProjectPullRequest[] | undefined;
  getMemberName: (conversationId: string) => string;
};

export function ProjectPullRequestsView({
  pullRequests,
  getMemberName,
}: ProjectPullRequestsViewProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Keeps the same array between renders until pullRequests changes, so the hook below isn't
  // handed a new list each time. It yields an empty list during loading, because the hooks have to
  // run before the early returns.
  const references = useMemo(
    () => pullRequests?.map(({ reference }) => reference) ?? [],
    [pullRequests],
  );
  const statuses = usePullRequestStatuses(references);
  if (!pullRequests) {
    return (
      <p role="status" className="text-muted text-sm">
        {t(I18nKey.PROJECTS$LOADING)}
      </p>
    );
  }
  if (pullRequests.length === 0) {
    return (
      <p className="text-muted p-4 text-center text-sm text-balance">
        {t(I18nKey.PROJECTS$PRS_EMPTY)}
      </p>
    );
  }
  // toReversed makes a copy; reversing in place would turn the parent's memoised array round on
  // every render. What was mentioned last comes first: numbers 2, 1, 3 become 3, 1, 2.
  const newestFirst = pullRequests.toReversed();
  return (
    <div className="flex flex-col gap-3 text-sm">
      {GROUPS.map((group) => {
        // This lookup works only if the status map uses the same spelling of keys as
        // collectPullRequests. Where it finds nothing, the pull request goes to `unknown`, so it
        // is still listed.
        const members = newestFirst.filter(
          ({ key }) => (statuses.get(key)?.state ?? "unknown") === group.state,
        );
        return (
          <ProjectPanelGroup
            key={group.state}
            id={`prs-${group.state}`}
            label={t(group.label)}
            count={members.length}
            defaultOpen={group.state !== "closed"}
          >
            <ul>
              {members.map((pullRequest) => (
                <PullRequestRow
                  key={pullRequest.key}
                  pullRequest={pullRequest}
                  status={statuses.get(pullRequest.key)}
                  opener={getMemberName(pullRequest.openerId)}
                  group={group}
                />
              ))}
            </ul>
          </ProjectPanelGroup>
        );
      })}
    </div>
  );
}
