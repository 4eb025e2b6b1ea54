import { useQueryClient } from "@tanstack/react-query";
import type { UserMessage } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { useNavigation } from "#/context/navigation-context.ts";
import { toTaskConversationId } from "#/hooks/launch/start-task-id.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useConversationStartTask } from "#/hooks/conversations/use-conversation-start-task.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { usePendingTaskAttachmentsStore } from "#/stores/pending-task-attachments-store.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { ConversationStartupProgress } from "./list/conversation-startup-progress.tsx";
import { removePendingMessagesOf } from "./recover-start-task-attachments.ts";
import { joinTextParts } from "./steps/tool-record.ts";

/** Takes a start that failed apart and gives the home page what the user had written for it. */
function takeBackStart(taskId: string, initialMessage: UserMessage | null | undefined): void {
  const conversationId = toTaskConversationId(taskId);
  const { launches, remove } = useConversationLaunchStore.getState();
  for (const launch of Object.values(launches)) {
    if (launch?.targetId === conversationId) remove(launch.id);
  }
  const entry = usePendingTaskAttachmentsStore.getState().consumePendingTaskAttachments(taskId);
  const pending = usePendingMessageStore
    .getState()
    .pendingMessages.find((message) => message.conversationId === conversationId);
  removePendingMessagesOf(conversationId);

  const text = entry?.content ?? pending?.text ?? joinTextParts(initialMessage?.content);
  useConversationStore.getState().setMessageToSend(text, "home", entry ?? undefined);
}

/** How far a cloud is with a conversation that it still prepares, and what to do when it fails. */
export function StartTaskStatus() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  const queryClient = useQueryClient();
  const { taskId, task, taskStatus, taskDetail, taskError, isLoadingTask } =
    useConversationStartTask();
  const entry = usePendingTaskAttachmentsStore(({ byTaskId }) => byTaskId[taskId ?? ""]);
  if (!taskId) return null;

  const hasFailed = taskStatus === "ERROR";
  const isMissing = !isLoadingTask && !task && !taskError;
  const generic = t(I18nKey.ERROR$GENERIC);
  function describeError(): string | undefined {
    if (entry?.error) return entry.error;
    if (hasFailed) return taskDetail || t(I18nKey.CONVERSATION$FAILED_TO_START_FROM_TASK);
    if (taskError) return getApiErrorMessage(taskError, generic);
    return isMissing ? generic : undefined;
  }

  function edit(): void {
    if (entry?.error && entry.conversationId) {
      usePendingTaskAttachmentsStore
        .getState()
        .setPendingTaskAttachments(taskId ?? "", { ...entry, recoverInConversation: true });
      void navigate(`/conversations/${encodePathSegment(entry.conversationId)}`);
      return;
    }
    takeBackStart(taskId ?? "", task?.request.initial_message);
    void navigate("/conversations");
  }

  const canEdit = hasFailed || Boolean(entry?.error);
  return (
    <ConversationStartupProgress
      key={taskId}
      status={taskStatus ?? undefined}
      error={describeError()}
      editLabel={entry?.error ? t(I18nKey.CONVERSATION$OPEN_CREATED) : undefined}
      onEdit={canEdit ? edit : undefined}
      onRetry={
        !canEdit && (taskError || isMissing)
          ? () =>
              void queryClient.refetchQueries({
                queryKey: CONVERSATION_QUERY_KEYS.startTask(taskId),
                exact: true,
              })
          : undefined
      }
    />
  );
}
