/*
 * Lists a project's conversations in the sidebar: the coordinator first, then a panel group for
 * each entry of PROJECT_CONVERSATION_GROUPS. The conversations yield the pull requests, and the
 * statuses of these help decide the group of a conversation, so a row can move once statuses
 * arrive. Ids are compacted before they are compared or used to look up file counts. The current
 * row is scrolled into view when it turns up or changes.
 */
import { compactId, type ProjectConversation } from "@velquin/agent-server-client";
import { useCallback, useEffect, useMemo, useRef } from "react";
import { useTranslation } from "react-i18next";
import { ProjectPanelGroup } from "#/components/blocks/projects/project-panel-group.tsx";
import { LongList } from "#/components/shared/long-list.tsx";
import { usePullRequestStatuses } from "#/hooks/git/use-pull-request-statuses.ts";
import { useProjectArtifacts, useProjectConversations } from "#/hooks/projects/use-projects.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formatTimeDelta } from "#/utils/data/format-time-delta.ts";
import {
  PROJECT_CONVERSATION_GROUPS,
  projectConversationGroup,
  type PullRequestStatuses,
} from "#/utils/projects/project-conversation-groups.ts";
import { ProjectConversationRow } from "./project-conversation-row.tsx";

/** In pixels. */
const ESTIMATED_ROW_HEIGHT = 52;

/**
 * One shared array, since a new default on each render would make the memos below run again.
 */
const NO_CONVERSATIONS: ProjectConversation[] = [];
/**
 * For rows without pull requests, so that a new status map alone doesn't render them again.
 */
const NO_STATUSES: PullRequestStatuses = new Map();

const getId = ({ conversation_id }: ProjectConversation) => conversation_id;

/**
 * Counts the project's files by the compact id of their conversation. The map is empty until the
 * files are there.
 */
function useFileCounts(projectId: string): ReadonlyMap<string, number> {
  const { data: files } = useProjectArtifacts(projectId);
  return useMemo(() => {
    const counts = new Map<string, number>();
    for (const { conversation_id } of files ?? []) {
      // Files that belong to no conversation are left out of the counts.
      if (!conversation_id) continue;
      const id = compactId(conversation_id);
      // Files of x, y and x give x 2 and y 1.
      counts.set(id, (counts.get(id) ?? 0) + 1);
    }
    return counts;
  }, [files]);
}

type ProjectConversationsPanelProps = { projectId: string; conversationId: string | null };

/** The coordinator, and the others by what they wait for. */
export function ProjectConversationsPanel({
  projectId,
  conversationId,
}: ProjectConversationsPanelProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The time of the last data serves as the present for the ages, so their texts don't change with
  // every render.
  const { data, isError, dataUpdatedAt: now } = useProjectConversations(projectId);
  const { coordinator = null, conversations = NO_CONVERSATIONS } = data ?? {};
  const all = useMemo(
    () => (coordinator ? [coordinator, ...conversations] : conversations),
    [coordinator, conversations],
  );
  const pullRequests = useMemo(() => all.flatMap(({ pull_requests }) => pull_requests), [all]);
  const statuses = usePullRequestStatuses(pullRequests);
  const fileCounts = useFileCounts(projectId);
  // Null on the project's own page, where no row is current.
  const currentId = conversationId && compactId(conversationId);
  const isCurrent = ({ conversation_id }: ProjectConversation) =>
    compactId(conversation_id) === currentId;
  // The id as the list has it, not the compact one, because keptKey has to match what getId
  // returns. Undefined until the current conversation is among the loaded ones.
  const currentKey = all.find(isCurrent)?.conversation_id;
  const listRef = useRef<HTMLDivElement>(null);
  // Depends on the key alone, so fresh data doesn't pull back a user who has scrolled away.
  useEffect(() => {
    if (!currentKey) return;
    // aria-current is on the link, and its parent is the whole row with the chips. With "nearest",
    // a row that is fully in view stays where it is.
    const row = listRef.current?.querySelector("[aria-current]");
    row?.parentElement?.scrollIntoView({ block: "nearest" });
  }, [currentKey]);

  // A given name goes before the title, as for the coordinator. The dependencies are all that a
  // row takes from the panel.
  const renderRow = useCallback(
    (conversation: ProjectConversation, name?: string) => {
      const id = compactId(conversation.conversation_id);
      return (
        <ProjectConversationRow
          conversation={conversation}
          group={projectConversationGroup(conversation, statuses)}
          title={name ?? (conversation.title || id)}
          age={formatTimeDelta(conversation.updated_at, now)}
          isCurrent={id === currentId}
          fileCount={fileCounts.get(id) ?? 0}
          statuses={conversation.pull_requests.length > 0 ? statuses : NO_STATUSES}
        />
      );
    },
    [statuses, now, currentId, fileCounts],
  );

  // Once there is data, the list is shown even if isError is set.
  if (!data) {
    return (
      <p
        role={isError ? "alert" : "status"}
        className={`px-2 py-1 text-sm ${isError ? "text-danger" : "text-muted"}`}
      >
        {t(isError ? I18nKey.PROJECTS$LOAD_FAILED : I18nKey.PROJECTS$LOADING)}
      </p>
    );
  }
  return (
    <div ref={listRef} className="flex flex-col gap-2">
      {coordinator && renderRow(coordinator, t(I18nKey.PROJECTS$COORDINATOR))}
      {PROJECT_CONVERSATION_GROUPS.map(({ id, label }) => {
        // Uses the same function and statuses as renderRow, so a row's mark agrees with its group.
        // The resolved group starts closed unless the current conversation is in it.
        const members = conversations.filter(
          (conversation) => projectConversationGroup(conversation, statuses) === id,
        );
        return (
          <ProjectPanelGroup
            key={id}
            id={id}
            label={t(label)}
            count={members.length}
            defaultOpen={id !== "resolved" || members.some(isCurrent)}
            emphasized={id === "needs_you"}
          >
            <LongList
              items={members}
              getKey={getId}
              renderItem={renderRow}
              estimatedItemHeight={ESTIMATED_ROW_HEIGHT}
              keptKey={currentKey}
            />
          </ProjectPanelGroup>
        );
      })}
      {conversations.length === 0 && (
        <p className="text-muted px-2 text-sm">
          {t(coordinator ? I18nKey.PROJECTS$BOARD_EMPTY : I18nKey.CONVERSATION$NO_CONVERSATIONS)}
        </p>
      )}
    </div>
  );
}
