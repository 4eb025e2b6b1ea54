/*
 * Renders three kinds of rows in a fixed order: launches, messages that failed, and start tasks.
 * The lists come in ready made, and the rows share one way to build a path and one way to resolve
 * a title. The kinds differ mainly in how they recognise the open conversation, because it can be
 * known under more than one id while it starts.
 */
import { useTranslation } from "react-i18next";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useWithBackendSelectionParams } from "#/hooks/backends/use-with-backend-selection-params.ts";
import { useConversationTitleResolver } from "#/hooks/conversations/use-conversation-title-resolver.ts";
import { toTaskConversationId } from "#/hooks/conversations/start-task-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { isSameConversation } from "#/stores/conversation-aliases.ts";
import { useConversationPanelPreferences } from "#/stores/conversation-panel-preferences.ts";
import { ExecutionStatus } from "#/utils/conversations/execution-status.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { ConversationCard } from "../rows/conversation-card.tsx";
import { StartTaskConversationCard } from "../rows/start-task-conversation-card.tsx";
import type { InFlightConversations } from "./use-in-flight-conversations.ts";

/**
 * The id is null while no conversation is open. Each row checks for that first, as an absent id on
 * the row's side could otherwise count as a match.
 */
type InFlightRowsProps = InFlightConversations & { activeConversationId: string | null };

/** The conversations that are still being started, as far as they have got. */
export function InFlightRows({
  launches,
  failedMessages,
  startTasks,
  activeConversationId: activeId,
}: InFlightRowsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const withBackendSelectionParams = useWithBackendSelectionParams();
  const resolveTitle = useConversationTitleResolver();
  // Only the start task rows follow this preference; the launches and failed messages have the
  // metadata switched off.
  const showRepositoryMetadata = useConversationPanelPreferences(
    (preferences) => preferences.showRepoBranchMetadata,
  );
  // The id is encoded as one path segment, so a character such as a slash in it can't change the
  // route.
  const getPath = (id: string) =>
    withBackendSelectionParams(`/conversations/${encodePathSegment(id)}`);

  // A launch is active under its own id or its target's. A failed message is keyed by its own id,
  // so two failures in one conversation give two rows, and its conversation is compared through
  // the aliases. Text of nothing but spaces falls back to the untitled label.
  return (
    <>
      {launches.map(({ launch: { id, targetId, message }, hasFailed }) => {
        const { title, pending } = resolveTitle(id, message);
        return (
          <ConversationCard
            key={id}
            link={{ to: getPath(id) }}
            title={title}
            titlePending={pending}
            showRepositoryMetadata={false}
            executionStatus={hasFailed ? ExecutionStatus.ERROR : null}
            isStarting={!hasFailed}
            isActive={activeId !== null && (activeId === id || activeId === targetId)}
          />
        );
      })}
      {failedMessages.map(({ id, conversationId, text }) => (
        <ConversationCard
          key={id}
          link={{ to: getPath(conversationId) }}
          title={text.trim() || t(I18nKey.CONVERSATION$UNTITLED)}
          showRepositoryMetadata={false}
          executionStatus={ExecutionStatus.ERROR}
          isActive={activeId !== null && isSameConversation(conversationId, activeId)}
        />
      ))}
      {startTasks.map(({ task, launch }) => {
        // The route needs the conversation id made from the task's id, while the React key stays
        // the bare task id. The row is active under this id, the final conversation's id or the
        // launch's id.
        const startId = toTaskConversationId(task.id);
        const { title, pending } = resolveTitle(startId, task.request.title);
        return (
          <NavigationLink key={task.id} to={getPath(startId)} className="block rounded-lg">
            <StartTaskConversationCard
              task={task}
              title={title}
              titlePending={pending}
              initialMessage={launch?.message}
              isActive={
                activeId !== null &&
                [task.app_conversation_id, startId, launch?.id].includes(activeId)
              }
              showRepositoryMetadata={showRepositoryMetadata}
            />
          </NavigationLink>
        );
      })}
    </>
  );
}
