import { useCallback, useLayoutEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { useConversationWebSocket } from "#/contexts/conversation-websocket/conversation-websocket-context.ts";
import { sendMessageWithAttachments } from "#/hooks/sending/send-message-with-attachments.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import type { ComposerAttachments } from "#/stores/pending-message.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import {
  getConversationDraftRevision,
  setConversationState,
} from "#/utils/conversations/conversation-local-storage.ts";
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
  onClear,
}: {
  conversationId: string | null;
  totalEvents: number;
  onQueued: () => void;
  /** The user wants to begin anew. */
  onClear: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const tracking = useTracking();
  const sendPending = useSendPendingMessage();

  async function submit(text: string, attachments: ComposerAttachments): Promise<void> {
    if (!conversationId) return;
    if (text.trim() === "/new") {
      setConversationState(conversationId, { draftMessage: null });
      if (totalEvents === 0) displayErrorToast(t(I18nKey.CONVERSATION$CLEAR_EMPTY));
      else onClear();
      return;
    }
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
  }

  // Always the same: the composer is not to be drawn anew with every word that the agent writes.
  const latest = useRef(submit);
  useLayoutEffect(() => {
    latest.current = submit;
  });
  return useCallback<typeof submit>((...message) => latest.current(...message), []);
}
