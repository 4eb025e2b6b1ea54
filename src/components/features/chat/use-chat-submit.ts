import { useLayoutEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { uploadFilesToConversationWorkspace } from "#/api/upload-files.ts";
import { uploadingDrafts } from "#/components/blocks/composer/use-composer-draft.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import {
  describeUploadedFiles,
  readFileAsDataUrl,
  validateAttachments,
} from "#/utils/conversations/attachments.ts";
import {
  getConversationDraftRevision,
  getConversationState,
  setConversationState,
} from "#/utils/conversations/conversation-local-storage.ts";
import { displayErrorToast, displayRequestErrorToast } from "#/utils/browser/toasts.tsx";
import { START_UPLOAD_FAILED_CODE } from "./recover-start-task-attachments.ts";
import { createMessageAction } from "./shared/message-action.ts";
import { useSendMessage } from "./shared/use-send-message.ts";

/** Sends a pending message, for the first time or once more. One that fails says so itself. */
export function useSendPendingMessage() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { send } = useSendMessage();
  return async (id: string): Promise<boolean> => {
    const { pendingMessages, markPendingMessageError } = usePendingMessageStore.getState();
    const message = pendingMessages.find((candidate) => candidate.id === id);
    if (!message) return false;
    const { content, imageUrls, fileUrls, timestamp } = message;
    try {
      await send(createMessageAction(content, [...imageUrls], [...fileUrls], timestamp));
      return true;
    } catch (error) {
      const reason = error instanceof Error ? error.message : "";
      markPendingMessageError(id, reason || t(I18nKey.CHAT_INTERFACE$FAILED_TO_SEND_MESSAGE));
      return false;
    }
  };
}

type Attachments = { imageUrls: string[]; fileUrls: string[] };

/** Fails as a whole, so that the user gets the whole message back. */
async function prepareAttachments(
  conversationId: string,
  images: File[],
  files: File[],
): Promise<Attachments> {
  const validation = validateAttachments([...images, ...files]);
  if (!validation.isValid) throw new Error(`Error: ${validation.errorMessage}`);
  const imageUrls = await Promise.all(images.map(readFileAsDataUrl));
  const upload = await uploadFilesToConversationWorkspace(conversationId, files);
  const reasons = new Set(upload.skipped_files.map(({ reason }) => reason));
  if (reasons.size > 0) throw new Error([...reasons].join("\n"));
  return { imageUrls, fileUrls: upload.uploaded_files };
}

function restoreToComposer(text: string, images: File[], files: File[]): void {
  const store = useConversationStore.getState();
  const imagesAsFiles = files.filter(({ type }) => type.startsWith("image/"));
  store.addAttachments({
    images: [...images, ...imagesAsFiles],
    files: files.filter((file) => !imagesAsFiles.includes(file)),
    imagesMarkedUploadAsFile: imagesAsFiles.map(({ name }) => name),
  });
  store.restoreMessageToInput(text);
}

/** For a conversation whose composer is gone, and the files with it. */
function restoreToDraft(conversationId: string, text: string): void {
  const { draftMessage } = getConversationState(conversationId);
  const drafts = new Set([text, draftMessage].filter(Boolean));
  setConversationState(conversationId, { draftMessage: [...drafts].join("\n\n") });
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
  /** While files are uploaded the user may go elsewhere. */
  const openId = useRef<string | null>(null);
  useLayoutEffect(() => {
    openId.current = conversationId;
    return () => {
      openId.current = null;
    };
  }, [conversationId]);

  return async (text: string, images: File[], files: File[]): Promise<void> => {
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
    const draftRevision = getConversationDraftRevision(conversationId);
    const timestamp = new Date().toISOString();

    let attachments: Attachments;
    uploadingDrafts.add(draftRevision);
    try {
      attachments = await prepareAttachments(conversationId, images, files);
    } catch (error) {
      displayRequestErrorToast(error, t(I18nKey.CHAT_INTERFACE$FAILED_TO_SEND_MESSAGE));
      if (openId.current === conversationId) restoreToComposer(text, images, files);
      else restoreToDraft(conversationId, text);
      return;
    } finally {
      uploadingDrafts.delete(draftRevision);
    }

    const { enqueuePendingMessage, markPendingMessageError } = usePendingMessageStore.getState();
    const id = enqueuePendingMessage({
      conversationId,
      text,
      content: describeUploadedFiles(text, attachments.fileUrls, t),
      draftRevision,
      ...attachments,
      timestamp,
    });
    if (openId.current !== conversationId) {
      // The connection is another conversation's by now. This one offers to try again.
      const reason = t(I18nKey.CHAT_INTERFACE$FAILED_TO_SEND_MESSAGE);
      markPendingMessageError(id, reason);
      displayErrorToast(reason);
      return;
    }
    onQueued();
    if (!(await sendPending(id))) return;
    const { errorCode, removeErrorMessage } = useErrorMessageStore.getState();
    if (errorCode === START_UPLOAD_FAILED_CODE) removeErrorMessage();
  };
}
