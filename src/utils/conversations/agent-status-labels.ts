/*
 * Turns what is known of a conversation into a label: getStatusMessageKey returns a key for the
 * caller to translate, getConversationStatusText the finished text. Both return at the first
 * condition that holds, so the order of their checks is the order of precedence. They share
 * getRuntimeStatusKey for a task that is still starting.
 */
import type { TFunction } from "i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { translateMessage } from "#/i18n/translate-message.ts";
import { AgentState } from "#/types/agent-state.ts";
import type { WebsocketConnectionState } from "#/types/websocket-connection-state.ts";
import { getOwn } from "#/utils/data/get-own.ts";

type MaybeText = string | null | undefined;

/** Statuses come from servers that may be newer than the page, so every table has an "else". */
const RUNTIME_KEYS: Readonly<Partial<Record<string, I18nKey>>> = {
  WAITING_FOR_SANDBOX: I18nKey.COMMON$WAITING_FOR_SANDBOX,
  SETTING_UP_GIT_HOOKS: I18nKey.STATUS$SETTING_UP_GIT_HOOKS,
  SETTING_UP_SKILLS: I18nKey.STATUS$SETTING_UP_SKILLS,
  READY: I18nKey.CONVERSATION$READY,
  ERROR: I18nKey.COMMON$ERROR,
};

const EXECUTION_KEYS: Readonly<Partial<Record<string, I18nKey>>> = {
  idle: I18nKey.AGENT_STATUS$WAITING_FOR_TASK,
  running: I18nKey.AGENT_STATUS$RUNNING_TASK,
  waiting_for_confirmation: I18nKey.AGENT_STATUS$WAITING_FOR_USER_CONFIRMATION,
  finished: I18nKey.CHAT_INTERFACE$AGENT_FINISHED_MESSAGE,
};

/** For a conversation that is still being started. */
export const getRuntimeStatusKey = (taskStatus: string): I18nKey =>
  getOwn(RUNTIME_KEYS, taskStatus) ?? I18nKey.CONVERSATION$STARTING_CONVERSATION;

/** The one line that says how a conversation stands. */
export function getStatusMessageKey(
  connectionState: WebsocketConnectionState | null,
  executionStatus: string | null,
  taskStatus: MaybeText,
  subConversationTaskStatus: MaybeText,
  hasConnectedOnce: boolean,
): I18nKey {
  // This has to come first, as RUNTIME_KEYS would give a failed task the plainer COMMON$ERROR. Of
  // the sub-conversation's task only "ERROR" counts; its other values change nothing.
  if ([taskStatus, subConversationTaskStatus].includes("ERROR") || executionStatus === "error") {
    return I18nKey.AGENT_STATUS$ERROR_OCCURRED;
  }
  // A task that is ready says nothing more, so the agent's own status decides from here on.
  if (taskStatus && taskStatus !== "READY") return getRuntimeStatusKey(taskStatus);
  // Checked before the connection, so that a paused conversation with a closed socket doesn't read
  // as reconnecting.
  if (executionStatus === "paused") return I18nKey.CHAT_INTERFACE$STOPPED;
  if (executionStatus === "deleting") return I18nKey.CHAT_INTERFACE$DELETING;
  // Null passes on to the agent's status, just as "OPEN" does.
  if (connectionState && connectionState !== "OPEN") {
    if (hasConnectedOnce) return I18nKey.CHAT_INTERFACE$RECONNECTING;
    return connectionState === "CONNECTING"
      ? I18nKey.CHAT_INTERFACE$CONNECTING
      : I18nKey.CHAT_INTERFACE$DISCONNECTED;
  }
  return getOwn(EXECUTION_KEYS, executionStatus) ?? I18nKey.CHAT_INTERFACE$AGENT_ERROR_MESSAGE;
}

/** For the mark that shows whether a conversation's server runs. */
export function getConversationStatusText({
  isPausing = false,
  isTask,
  taskStatus,
  taskDetail,
  isStartingStatus,
  isStopStatus,
  curAgentState,
  errorMessage,
  t,
}: {
  isPausing?: boolean;
  isTask: boolean;
  taskStatus?: MaybeText;
  taskDetail?: MaybeText;
  isStartingStatus: boolean;
  isStopStatus: boolean;
  curAgentState: AgentState;
  errorMessage?: MaybeText;
  t: TFunction;
}): string {
  if (isPausing) return t(I18nKey.COMMON$STOPPING);
  if (isTask && taskStatus) {
    if (taskStatus === "READY") return t(I18nKey.CONVERSATION$READY);
    // The detail is shown untranslated and wins over the general error text, but not over "READY".
    if (taskDetail) return taskDetail;
    return taskStatus === "ERROR"
      ? t(I18nKey.CONVERSATION$ERROR_STARTING_CONVERSATION)
      : t(getRuntimeStatusKey(taskStatus));
  }
  // Both flags win over the agent's state, so an error is told only when neither is set.
  if (isStartingStatus) return t(I18nKey.COMMON$STARTING);
  if (isStopStatus) return t(I18nKey.COMMON$SERVER_STOPPED);
  if (curAgentState === AgentState.ERROR) {
    return errorMessage ? translateMessage(errorMessage) : t(I18nKey.COMMON$ERROR);
  }
  return t(I18nKey.COMMON$RUNNING);
}
