/*
 * Renders one conversation of a project as a row: a link with a status mark, title, age and status
 * line, and below it chips for the pull requests and a file count. The caller works out the group,
 * the texts and the counts; the row only sorts the pull requests and looks up their statuses. The
 * row is isolated, so that the link's stretched layer at z-index -1 lies behind the chips but
 * still above the row's own background.
 */
import { compactId, type ProjectConversation } from "@velquin/agent-server-client";
import { File } from "lucide-react";
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { ProjectStatusLine } from "#/components/blocks/projects/project-status-line.tsx";
import { ProjectStatusMark } from "#/components/blocks/projects/project-status-mark.tsx";
import { PullRequestChip } from "#/components/blocks/projects/pull-request-chip.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { formatPullRequestKey } from "#/utils/git/format-pull-request-key.ts";
import type {
  ProjectConversationGroup,
  PullRequestStatuses,
} from "#/utils/projects/project-conversation-groups.ts";
import { projectConversationPath } from "#/utils/projects/project-paths.ts";
import { sortPullRequests } from "./sort-pull-requests.ts";

type ProjectConversationRowProps = {
  conversation: ProjectConversation;
  /**
   * Chooses the status mark, and turns the status line to the warning colour for needs_you.
   */
  group: ProjectConversationGroup;
  /**
   * Ready to show: the caller has already replaced an empty title by the compact id.
   */
  title: string;
  age: string;
  /**
   * Also sets aria-current on the link, by which the panel finds the row that it scrolls to.
   */
  isCurrent: boolean;
  /**
   * Zero hides the count. If there are no pull requests either, the whole line below the link is
   * left out.
   */
  fileCount: number;
  /**
   * Keyed by formatPullRequestKey.
   */
  statuses: PullRequestStatuses;
};

/**
 * memo skips a render while each prop is the same as before. So conversation and statuses should
 * keep their identity while nothing in them changes, and the age comes as finished text, which
 * compares by value: "5m" after "5m" renders nothing.
 */
export const ProjectConversationRow = memo(function ProjectConversationRow({
  conversation,
  group,
  title,
  age,
  isCurrent,
  fileCount,
  statuses,
}: ProjectConversationRowProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { pull_requests } = conversation;
  return (
    <div
      data-testid="project-conversation"
      className={cn(
        "text-text-secondary hover:text-contrast relative isolate rounded-lg px-2 py-1.5 text-sm pointer-coarse:py-3",
        isCurrent
          ? "bg-surface-raised text-contrast before:bg-primary before:absolute before:inset-y-1.5 before:-start-0.5 before:w-0.75 before:rounded-full"
          : "hover:bg-interactive-hover-low",
      )}
    >
      <NavigationLink
        to={projectConversationPath(conversation.conversation_id)}
        aria-current={isCurrent ? "page" : undefined}
        title={compactId(conversation.conversation_id)}
        // The link reaches as far as the row, behind the chips.
        className="after:outline-focus flex gap-2 outline-none after:absolute after:inset-0 after:-z-1 after:rounded-lg focus-visible:after:outline-2 focus-visible:after:-outline-offset-2"
      >
        <ProjectStatusMark group={group} className="mt-0.5" />
        <span className="min-w-0 flex-1">
          <span className="flex items-baseline gap-2">
            <span className="flex min-w-0 flex-1">
              <span dir="auto" className="truncate">
                {title}
              </span>
            </span>
            <span className="text-muted shrink-0 text-[11px] tabular-nums">{age}</span>
          </span>
          <span
            className={cn(
              "line-clamp-2 text-xs wrap-anywhere",
              group === "needs_you" ? "text-warning-soft-foreground" : "text-muted",
            )}
          >
            <ProjectStatusLine conversation={conversation} statuses={statuses} />
          </span>
        </span>
      </NavigationLink>
      {(pull_requests.length > 0 || fileCount > 0) && (
        <div className="mt-1 flex flex-wrap items-center gap-1 ps-6">
          {sortPullRequests(pull_requests, statuses).map((reference) => {
            // Serves as the React key and for the lookup. A pull request whose status isn't known
            // yet still gets its chip, with an undefined status.
            const key = formatPullRequestKey(reference);
            return <PullRequestChip key={key} reference={reference} status={statuses.get(key)} />;
          })}
          {fileCount > 0 && (
            <span className="text-muted inline-flex items-center gap-1 text-[11px]">
              <File className="size-3" aria-hidden />
              {t(I18nKey.PROJECTS$FILE_COUNT, { count: fileCount })}
            </span>
          )}
        </div>
      )}
    </div>
  );
});
