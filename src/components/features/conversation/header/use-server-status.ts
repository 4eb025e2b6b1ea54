/*
 * Combines what the page knows of a conversation's server into two colours and a text: the
 * backend's health, the cached record, the agent's state, the start task and the launches. A lost
 * connection to the backend outranks the rest and returns early, after the hooks have run.
 * Otherwise the mark and the row share one set of inputs and differ in what they count as starting
 * and as stopped. The text is made from the row's inputs, so it goes with the row's colour.
 */
import { useTranslation } from "react-i18next";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useBackendsHealth } from "#/hooks/backends/use-backends-health.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useConversationStartTask } from "#/hooks/conversations/use-conversation-start-task.ts";
import { useAgentState } from "#/hooks/use-agent-state.ts";
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { getConversationStatusText } from "#/utils/conversations/agent-status-labels.ts";
import {
  getStatusIndicatorColor,
  isExecutionFailed,
  isExecutionPaused,
  LOAD_PENDING_STATES,
  STATUS_ERROR_COLOR,
} from "#/utils/conversations/execution-status.ts";

/** How the open conversation's server is, for the mark in the header and for the row in its menu. */
export function useServerStatus(): {
  markColor: string;
  rowColor: string;
  text: string;
} {
  const { t } = useTranslation();
  const { conversationId } = useConversationId();
  const { data: record } = useConversationRecord();
  const { curAgentState } = useAgentState();
  const { isTask, taskStatus, taskDetail } = useConversationStartTask();
  const errorMessage = useErrorMessageStore((store) => store.errorMessage);
  // A failed launch counts whether the address holds its own id, its target's or its
  // conversation's.
  const hasLaunchFailed = useConversationLaunchStore(({ launches }) =>
    Object.values(launches).some(
      (launch) =>
        launch?.error &&
        [launch.id, launch.targetId, launch.conversationId].includes(conversationId),
    ),
  );
  const { backend } = useActiveBackend();
  // A cloud's conversations run on servers of their own.
  const isOnBackend = offers(backend, "hostFolders");
  // The hook gets an empty list instead of being skipped, as hooks must run in the same order on
  // each render.
  const health = useBackendsHealth(isOnBackend ? [backend] : [])[backend.id];
  // Only an explicit false counts. While the health isn't known, the ordinary status below is
  // shown.
  if (health?.isConnected === false) {
    const color = STATUS_ERROR_COLOR;
    return { markColor: color, rowColor: color, text: t(I18nKey.CHAT_INTERFACE$DISCONNECTED) };
  }

  const isLoading = LOAD_PENDING_STATES.includes(curAgentState);
  const hasFailed = isExecutionFailed(record?.execution_status);
  const task = { isPausing: false, isTask, taskStatus, taskDetail, curAgentState };
  // The mark stays green for a paused conversation, which goes on with the next message.
  const row = {
    ...task,
    isStartingStatus: isLoading,
    isStopStatus: hasFailed || isExecutionPaused(record?.execution_status),
  };
  // Without a record the mark counts as starting, while the row's flag goes by the agent's state
  // alone. A failed launch changes the mark only.
  return {
    markColor: hasLaunchFailed
      ? STATUS_ERROR_COLOR
      : getStatusIndicatorColor({
          ...task,
          isStartingStatus: !record || isLoading,
          isStopStatus: hasFailed,
        }),
    rowColor: getStatusIndicatorColor(row),
    text: getConversationStatusText({ ...row, errorMessage, t }),
  };
}
