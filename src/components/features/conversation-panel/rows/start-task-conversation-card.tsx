/*
 * Shows a start task as a ConversationCard. The request supplies the repository and a title, the
 * task its times and status. An ERROR status becomes the card's error state, and
 * isTransitionalStatus decides whether it is drawn as starting.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AppConversationStartTask } from "#/types/app-conversation.ts";
import { ExecutionStatus, isTransitionalStatus } from "#/utils/conversations/execution-status.ts";
import { ConversationCard } from "./conversation-card.tsx";

type StartTaskConversationCardProps = {
  task: AppConversationStartTask;
  title?: string;
  titlePending?: boolean;
  /**
   * Replaces the request's message as a source for the title, even when empty, since only null and
   * undefined fall back.
   */
  initialMessage?: string;
  isActive: boolean;
  showRepositoryMetadata?: boolean;
};

/**
 * Joins the text parts with spaces and passes over parts of other types. A missing message gives
 * an empty string, which lets the title fall through to the untitled text.
 */
function readInitialMessage({ initial_message }: AppConversationStartTask["request"]): string {
  return (initial_message?.content ?? [])
    .flatMap((part) => (part.type === "text" ? [part.text] : []))
    .join(" ");
}

/** A conversation on its way. There is nothing to do with it yet but to wait. */
export function StartTaskConversationCard({
  task,
  title,
  titlePending,
  initialMessage,
  isActive,
  showRepositoryMetadata = false,
}: StartTaskConversationCardProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { request, status } = task;
  const { selected_repository, selected_branch, git_provider } = request;
  // The first title that isn't empty wins. A request title of spaces alone is trimmed to nothing
  // and so gives way to the message.
  return (
    <ConversationCard
      title={
        title ||
        request.title?.trim() ||
        (initialMessage ?? readInitialMessage(request)).trim() ||
        t(I18nKey.CONVERSATION$UNTITLED)
      }
      titlePending={titlePending}
      selectedRepository={
        selected_repository
          ? {
              selected_repository,
              selected_branch: selected_branch || null,
              git_provider: git_provider || null,
            }
          : null
      }
      showRepositoryMetadata={showRepositoryMetadata}
      createdAt={task.created_at}
      lastUpdatedAt={task.updated_at}
      executionStatus={status === "ERROR" ? ExecutionStatus.ERROR : null}
      isStarting={isTransitionalStatus(status)}
      isActive={isActive}
    />
  );
}
