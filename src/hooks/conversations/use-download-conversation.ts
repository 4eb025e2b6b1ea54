/*
 * Asks the server for a conversation's archive and hands it to the browser as a zip file named
 * after the conversation's id, or shows the reason for a failure in a toast.
 */
import { useMutation } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { retrieveHttpErrorMessage } from "#/utils/errors/api-error-message.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import { downloadBlob } from "#/utils/browser/download-blob.ts";

/** All that the server keeps of the conversation, as one archive. */
export function useDownloadConversation() {
  const { t } = useTranslation();
  const tracking = useTracking();
  return useMutation({
    mutationKey: ["conversations", "download"],
    async mutationFn(conversationId: string) {
      // Counted before the request, so a download that fails is counted as well.
      tracking.trackDownloadTrajectoryButtonClicked();
      const archive = await AgentServerConversationService.downloadConversation(conversationId);
      downloadBlob(archive, `conversation_${conversationId}.zip`);
    },
    onError(failure) {
      // An empty message gives way to the general one too, which `??` would let through into the
      // toast.
      const error = retrieveHttpErrorMessage(failure) || t(I18nKey.ERROR$GENERIC);
      displayErrorToast(t(I18nKey.CONVERSATION$DOWNLOAD_ERROR, { error }));
    },
    meta: { disableToast: true },
  });
}
