/*
 * Combines the socket, the conversation's record, session activity, the LLM configuration and the
 * local stores into one object for the chat. The hooks are read first; readiness, list visibility
 * and the pending label are then worked out from them on each render, with no state kept here. The
 * exported types are taken from the return value, so a new field reaches them by itself.
 */
import { useTranslation } from "react-i18next";
import { useConversationWebSocket } from "#/contexts/conversation-websocket/conversation-websocket-context.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useConversationStartTask } from "#/hooks/conversations/use-conversation-start-task.ts";
import { useLlmConfigured } from "#/hooks/llm-profiles/use-llm-configured.ts";
import { useAgentState } from "#/hooks/use-agent-state.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useModelStore } from "#/stores/model-store.ts";
import { isPendingIn, usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { isSandboxUnavailable } from "#/utils/conversations/sandbox-status.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { useSessionActivity } from "./list/use-session-activity.ts";
import { useChatEvents } from "./use-chat-events.ts";

/** What the chat shows and allows follows from these. */
export function useChatState() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId } = useOptionalConversationId();
  const socket = useConversationWebSocket();
  const { data: record } = useConversationRecord();
  const { isTask } = useConversationStartTask();
  const { curAgentState } = useAgentState();
  const { isConfigured, isLoading: isLlmLoading } = useLlmConfigured();
  // The last session is the one that counts. With no sessions this is undefined, which reads as
  // not starting.
  const session = useSessionActivity(conversationId).sessions.at(-1);
  const chatEvents = useChatEvents();
  const hasPending = usePendingMessageStore(({ pendingMessages }) =>
    pendingMessages.some(isPendingIn(conversationId)),
  );
  const hasModelEntries = useModelStore(({ entriesByConversation }) =>
    Boolean(getOwn(entriesByConversation, conversationId)?.length),
  );

  const isSessionStarting = session?.phase === "pending" || session?.phase === "connecting";
  // Without a socket in context there is no connection to wait for, so the runtime counts as
  // ready. With one, an open connection is not enough: the history must also be ready and not
  // loading, and no session may be starting.
  const isRuntimeReady =
    !socket ||
    (!isSessionStarting &&
      socket.connectionState === "OPEN" &&
      socket.isHistoryReady &&
      !socket.isLoadingHistory);
  // The list is held back only while history loads and there is neither an event nor a pending
  // message to show. An empty conversation that has finished loading therefore shows its list, and
  // `isLoading` below is false for it.
  const showsList = chatEvents.events.length > 0 || hasPending || !socket?.isLoadingHistory;

  // The record's status feeds the label only when the record belongs to the conversation that is
  // open.
  const sandboxStatus = record?.id === conversationId ? record?.sandbox_status : undefined;
  function findPendingLabel(): string | undefined {
    if (sandboxStatus === "PAUSED" || sandboxStatus === "STARTING") {
      return t(I18nKey.CHAT_INTERFACE$RESUMING_SANDBOX);
    }
    // A paused or starting sandbox was handled above, so this label is left for a running one
    // whose socket exists but is not open.
    const isConnecting = sandboxStatus === "RUNNING" && socket && socket.connectionState !== "OPEN";
    return isConnecting ? t(I18nKey.CHAT_INTERFACE$CONNECTING) : undefined;
  }

  return {
    ...chatEvents,
    conversationId,
    socket,
    session,
    isSessionStarting,
    isRuntimeReady,
    isTask,
    hasPending,
    hasModelEntries,
    showsList,
    isLoading: !showsList && !isTask,
    hasSandboxFailed: record?.sandbox_status === "ERROR",
    isSandboxGone: isSandboxUnavailable(record?.sandbox_status),
    isLlmMissing: !isLlmLoading && !isConfigured,
    curAgentState,
    pendingLabel: findPendingLabel(),
  };
}

export type ChatState = ReturnType<typeof useChatState>;

/** All that stays the same while an answer streams in. */
export type CalmChatState = Omit<ChatState, "events" | "renderableEvents">;
