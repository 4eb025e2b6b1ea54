import { useConversationWebSocket } from "#/contexts/conversation-websocket/conversation-websocket-context.ts";
import { sendMessageWithAttachments } from "#/hooks/sending/send-message-with-attachments.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import type { ComposerAttachments } from "#/stores/pending-message.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { getConversationDraftRevision } from "#/utils/conversations/conversation-local-storage.ts";
import { START_UPLOAD_FAILED_CODE } from "./recover-start-task-attachments.ts";

/** Sends a pending message of the open conversation, for the first time or once more. */
export function useSendPendingMessage() {
  const sendMessage = useConversationWebSocket()?.sendMessage;
  return async (id: string): Promise<void> => {
    if (!(await sendMessageWithAttachments(id, sendMessage))) return;
    const { errorCode, removeErrorMessage } = useErrorMessageStore.getState();
    if (errorCode === START_UPLOAD_FAILED_CODE) removeErrorMessage();
  };
}

/** Takes a message from the composer of a conversation. It is shown at once, and sent in its own time. */
export function useChatSubmit({
  conversationId,
  totalEvents,
  onQueued,
}: {
  conversationId: string | null;
  totalEvents: number;
  onQueued: () => void;
}) {
  const tracking = useTracking();
  const sendPending = useSendPendingMessage();

  return async (text: string, attachments: ComposerAttachments): Promise<void> => {
    if (!conversationId) return;
    if (totalEvents === 0) {
      tracking.trackInitialQuerySubmitted({
        entryPoint: "direct",
        queryCharacterLength: text.length,
      });
    } else {
      tracking.trackUserMessageSent({
        sessionMessageCount: totalEvents,
        currentMessageLength: text.length,
      });
    }
    const id = usePendingMessageStore.getState().enqueuePendingMessage({
      conversationId,
      text,
      ...attachments,
      draftRevision: getConversationDraftRevision(conversationId),
      status: "waiting",
    });
    onQueued();
    await sendPending(id);
  };
}
