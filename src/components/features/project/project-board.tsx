/*
 * Sorts a project's conversations into columns, one per group, and shows them as cards. Pull
 * request statuses are looked up once for the whole board. They feed both the choice of a column
 * and the ready pull request that a card shows, so the two rest on the same data.
 */
import type { ProjectConversation } from "@velquin/agent-server-client";
import { useCallback, useMemo } from "react";
import { useTranslation } from "react-i18next";
import { LongList } from "#/components/shared/long-list.tsx";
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

/** In pixels. */
const ESTIMATED_CARD_HEIGHT = 96;

/**
 * Kept outside the component so that LongList gets the same function on each render.
 */
const getId = ({ conversation_id }: ProjectConversation) => conversation_id;

/**
 * Idle and resolved share the muted colour and differ in shape: a filled dot against an outlined
 * one.
 */
const DOT_CLASSES: Record<ProjectConversationGroup, string> = {
  needs_you: "bg-warning",
  working: "bg-success",
  idle: "bg-muted",
  resolved: "border-muted border",
};

type ProjectBoardProps = {
  projectId: string;
  /** Whom the user can ask for conversations. */
  hasCoordinator: boolean;
  /** Without the coordinator. */
  conversations: readonly ProjectConversation[];
  /** When they were read. */
  now: number;
};

export function ProjectBoard({ projectId, hasCoordinator, conversations, now }: ProjectBoardProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // flatMap builds a new array on each call; the memo keeps one array until the conversations
  // change, so the status hook isn't handed a new list on every render.
  const pullRequests = useMemo(
    () => conversations.flatMap(({ pull_requests }) => pull_requests),
    [conversations],
  );
  const statuses = usePullRequestStatuses(pullRequests);
  // Stays the same function until the project, the statuses or the time of reading changes. Ages
  // are measured from now, which is when the data was read, so rendering again doesn't by itself
  // change a card's text.
  const renderCard = useCallback(
    (conversation: ProjectConversation) => (
      <ProjectConversationCard
        projectId={projectId}
        conversation={conversation}
        readyPullRequest={findReadyPullRequest(conversation, statuses)}
        age={formatTimeDelta(conversation.updated_at, now)}
      />
    ),
    [projectId, statuses, now],
  );
  // Has to come after the hooks: React needs the same hooks in the same order on each render, also
  // when the list goes from empty to filled.
  if (conversations.length === 0) {
    return (
      <ProjectNotice>
        {t(hasCoordinator ? I18nKey.PROJECTS$BOARD_EMPTY : I18nKey.CONVERSATION$NO_CONVERSATIONS)}
      </ProjectNotice>
    );
  }
  return (
    <div className="grid gap-3 @lg:grid-cols-2 @5xl:grid-cols-4">
      {PROJECT_CONVERSATION_GROUPS.map(({ id, label }) => {
        // The group is worked out anew for each column, and filter keeps the order of the incoming
        // list. If two of five conversations fall under "needs_you", that column's heading ends in
        // 2 and the other three are spread over the remaining columns.
        const members = conversations.filter(
          (conversation) => projectConversationGroup(conversation, statuses) === id,
        );
        // Stresses the heading just while somebody waits for the user; an empty "needs_you" column
        // stays as muted as the others.
        const isWaiting = id === "needs_you" && members.length > 0;
        return (
          <section
            key={id}
            data-testid={`board-${id}`}
            aria-label={t(label)}
            className="bg-base-secondary dark:bg-surface-deep flex min-w-0 flex-col rounded-xl"
          >
            <h3
              className={cn(
                "flex items-center gap-2 px-3 pt-3 pb-2 text-sm",
                isWaiting ? "text-contrast font-medium" : "text-muted",
              )}
            >
              <span
                className={cn(
                  "size-2 shrink-0 rounded-full forced-color-adjust-none",
                  DOT_CLASSES[id],
                )}
              />
              <span>
                {t(label)} · {members.length}
              </span>
            </h3>
            <div role="list" className="custom-scrollbar max-h-[75dvh] overflow-y-auto px-2">
              <LongList
                items={members}
                getKey={getId}
                renderItem={renderCard}
                estimatedItemHeight={ESTIMATED_CARD_HEIGHT}
              />
            </div>
          </section>
        );
      })}
    </div>
  );
}
