import { useTranslation } from "react-i18next";
import { uploadFilesToConversationWorkspace } from "#/api/upload-files.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import {
  describeUploadedFiles,
  readFileAsDataUrl,
  validateAttachments,
} from "#/utils/attachments.ts";
import { getConversationDraftRevision } from "#/utils/conversation-local-storage.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import { markUploadedAsFile, restoreMessage } from "./restore-message.ts";
import { START_UPLOAD_FAILED_CODE } from "./recover-start-task-attachments.ts";
import { createMessageAction } from "./shared/message-action.ts";
import { useSendMessage } from "./shared/use-send-message.ts";

/** Sends a pending message, for the first time or once more. */
export function useSendPendingMessage() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { send } = useSendMessage();
  return async (id: string): Promise<void> => {
    const { pendingMessages, markPendingMessageError } = usePendingMessageStore.getState();
    const message = pendingMessages.find((candidate) => candidate.id === id);
    if (!message) return;
    const { content, imageUrls, fileUrls, timestamp } = message;
    try {
      await send(createMessageAction(content, [...imageUrls], [...fileUrls], timestamp));
    } catch (error) {
      const reason = error instanceof Error ? error.message : "";
      markPendingMessageError(id, reason || t(I18nKey.CHAT_INTERFACE$FAILED_TO_SEND_MESSAGE));
      throw error;
    }
  };
}

/** The way of a message from the composer to the agent. Until it is on its way, it can come back. */
export function useChatSubmit({
  conversationId,
  totalEvents,
  onQueued,
}: {
  conversationId: string | null;
  totalEvents: number;
  onQueued: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const tracking = useTracking();
  const sendPending = useSendPendingMessage();

  async function prepare(images: File[], files: File[]) {
    const validation = validateAttachments([...images, ...files]);
    if (!validation.isValid) throw new Error(`Error: ${validation.errorMessage}`);
    const imageUrls = await Promise.all(images.map(readFileAsDataUrl));
    if (!conversationId || files.length === 0) return { imageUrls, fileUrls: [] };
    const upload = await uploadFilesToConversationWorkspace(conversationId, files);
    const reasons = upload.skipped_files.map(({ reason }) => reason);
    if (reasons.length > 0) throw new Error(reasons.join("\n"));
    return { imageUrls, fileUrls: upload.uploaded_files };
  }

  return async (text: string, images: File[], files: File[]): Promise<void> => {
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
    const draftRevision = conversationId && getConversationDraftRevision(conversationId);
    const timestamp = new Date().toISOString();

    let attachments: Awaited<ReturnType<typeof prepare>>;
    try {
      attachments = await prepare(images, files);
    } catch (error) {
      const reason = error instanceof Error ? error.message : "";
      displayErrorToast(reason || t(I18nKey.ERROR$GENERIC));
      restoreMessage(text, [...images, ...files]);
      markUploadedAsFile(
        files.filter(({ type }) => type.startsWith("image/")).map(({ name }) => name),
      );
      return;
    }

    const id = usePendingMessageStore.getState().enqueuePendingMessage({
      conversationId: conversationId ?? "",
      text,
      content: describeUploadedFiles(text, attachments.fileUrls, t),
      draftRevision,
      ...attachments,
      timestamp,
    });
    onQueued();
    try {
      await sendPending(id);
    } catch {
      // The message itself says so, and offers to try again.
      return;
    }
    const { errorCode, removeErrorMessage } = useErrorMessageStore.getState();
    if (errorCode === START_UPLOAD_FAILED_CODE) removeErrorMessage();
  };
}
