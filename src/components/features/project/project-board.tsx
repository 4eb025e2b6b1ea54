import type { ProjectConversation } from "@velquin/agent-server-client";
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { usePullRequestStatuses } from "#/hooks/git/use-pull-request-statuses.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { formatTimeDelta } from "#/utils/data/format-time-delta.ts";
import {
  findReadyPullRequest,
  PROJECT_CONVERSATION_GROUPS,
  type ProjectConversationGroup,
  projectConversationGroup,
} from "#/utils/projects/project-conversation-groups.ts";
import { ProjectConversationCard } from "./project-conversation-card.tsx";
import { ProjectNotice } from "./project-section.tsx";

const DOT_CLASSES: Record<ProjectConversationGroup, string> = {
  needs_you: "bg-warning",
  working: "bg-status-success",
  idle: "bg-muted",
  resolved: "border-muted border",
};

type ProjectBoardProps = {
  projectId: string;
  /** Without the coordinator. */
  conversations: readonly ProjectConversation[];
  /** When they were read. */
  now: number;
};

export function ProjectBoard({ projectId, conversations, now }: ProjectBoardProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const pullRequests = useMemo(
    () => conversations.flatMap(({ pull_requests }) => pull_requests),
    [conversations],
  );
  const statuses = usePullRequestStatuses(pullRequests);
  if (conversations.length === 0) {
    return <ProjectNotice>{t(I18nKey.PROJECTS$BOARD_EMPTY)}</ProjectNotice>;
  }
  return (
    <div className="grid items-start gap-3 @2xl:grid-cols-2 @5xl:grid-cols-4">
      {PROJECT_CONVERSATION_GROUPS.map(({ id, label }) => {
        const members = conversations.filter(
          (conversation) => projectConversationGroup(conversation, statuses) === id,
        );
        const isWaiting = id === "needs_you" && members.length > 0;
        return (
          <section
            key={id}
            data-testid={`board-${id}`}
            aria-label={t(label)}
            className="bg-surface-deep flex min-w-0 flex-col rounded-xl"
          >
            <h3
              className={cn(
                "flex items-center gap-2 px-3 pt-3 pb-2 text-sm",
                isWaiting ? "text-contrast font-medium" : "text-muted",
              )}
            >
              <span className={cn("size-2 shrink-0 rounded-full", DOT_CLASSES[id])} />
              <span>
                {t(label)} · {members.length}
              </span>
            </h3>
            <ul className="custom-scrollbar flex max-h-[75dvh] flex-col gap-2 overflow-y-auto px-2 pb-2">
              {members.map((conversation) => (
                <ProjectConversationCard
                  key={conversation.conversation_id}
                  projectId={projectId}
                  conversation={conversation}
                  readyPullRequest={findReadyPullRequest(conversation, statuses)}
                  age={formatTimeDelta(conversation.updated_at, now)}
                />
              ))}
            </ul>
          </section>
        );
      })}
    </div>
  );
}
