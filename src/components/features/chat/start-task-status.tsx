/*
 * Shows how the start of a conversation gets on and, when it goes wrong, offers to edit the first
 * message, to read the task again, or both. The start task hook delivers the task, its status and
 * its error, from which the component derives the error text and the offers. Editing removes the
 * launches that point to this start, gives the message back and then goes to the conversations
 * page. The message comes from the last task seen, or else from what is stored for the
 * conversation.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useConversationStartTask } from "#/hooks/conversations/use-conversation-start-task.ts";
import { toTaskConversationId } from "#/hooks/conversations/start-task-id.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { getFirstMessage } from "#/utils/conversations/first-message.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { ConversationStartupProgress } from "./list/conversation-startup-progress.tsx";
import { joinTextParts } from "#/utils/conversations/tool-record.ts";
import { takeBackFirstMessage } from "#/hooks/sending/take-back-first-message.ts";

/** Takes a start that failed apart and gives the home page what the user had written for it. */
function takeBackStart(taskId: string, message: string): void {
  const conversationId = toTaskConversationId(taskId);
  const { launches, remove } = useConversationLaunchStore.getState();
  // Object.values builds its own array, so removing a launch doesn't disturb the loop, and several
  // launches with the same target all go.
  for (const launch of Object.values(launches)) {
    if (launch?.targetId === conversationId) remove(launch.id);
  }
  takeBackFirstMessage(conversationId, message);
}

/** The message that the start was made of, also when the cloud has forgotten it meanwhile. */
function useFirstMessage(): string {
  const { taskId, task } = useConversationStartTask();
  const [known, setKnown] = useState({ taskId, task });
  // Setting state while rendering makes React render again at once, so the condition has to turn
  // false afterwards. With the same taskId an absent task is ignored, which keeps the last one
  // known; a new taskId replaces it even when its task is still absent.
  if (known.taskId !== taskId || (task && task !== known.task)) setKnown({ taskId, task });
  const text = joinTextParts(known.task?.request.initial_message?.content);
  return text || getFirstMessage(toTaskConversationId(taskId ?? "")) || "";
}

/** How far a cloud is with a conversation that it still prepares, and what to do when it fails. */
export function StartTaskStatus() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  const queryClient = useQueryClient();
  const { taskId, task, taskStatus, taskDetail, taskError, isLoadingTask } =
    useConversationStartTask();
  const firstMessage = useFirstMessage();
  // Has to stay below the hooks, because React needs the same hooks to run in each render.
  if (!taskId) return null;

  const hasFailed = taskStatus === "ERROR";
  // Reading has ended with neither a task nor an error. That counts as a problem too, with the
  // generic text.
  const isMissing = !isLoadingTask && !task && !taskError;
  const generic = t(I18nKey.ERROR$GENERIC);
  function describeError(): string | undefined {
    // A failed start comes before a read error: its own detail says more than a request that went
    // wrong later.
    if (hasFailed) return taskDetail || t(I18nKey.CONVERSATION$FAILED_TO_START_FROM_TASK);
    if (taskError) return getApiErrorMessage(taskError, generic);
    return isMissing ? generic : undefined;
  }

  function edit(): void {
    takeBackStart(taskId ?? "", firstMessage);
    void navigate("/conversations");
  }
  // With exact, queries whose keys merely begin with this one are left alone.
  const readAgain = () =>
    void queryClient.refetchQueries({
      queryKey: CONVERSATION_QUERY_KEYS.startTask(taskId),
      exact: true,
    });

  // A failed start can be edited but not read again. A read error offers only the retry, and a
  // missing task offers the retry plus editing if its message is still known. The key gives each
  // task a component with fresh state.
  return (
    <ConversationStartupProgress
      key={taskId}
      status={taskStatus ?? undefined}
      error={describeError()}
      onEdit={hasFailed || (isMissing && firstMessage) ? edit : undefined}
      onRetry={!hasFailed && (taskError || isMissing) ? readAgain : undefined}
    />
  );
}
