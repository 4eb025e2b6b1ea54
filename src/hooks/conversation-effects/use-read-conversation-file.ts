import { useMutation } from "@tanstack/react-query";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { retrieveHttpErrorMessage } from "#/utils/errors/api-error-message.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";

type ConversationFile = {
  conversationId: string;
  /** The plan unless it is given. */
  filePath?: string;
};

/** Reads a text file of a conversation's workspace. That there is none yet is no news to the user. */
export function useReadConversationFile() {
  return useMutation({
    mutationKey: ["read-conversation-file"],
    mutationFn: ({ conversationId, filePath }: ConversationFile) =>
      AgentServerConversationService.readConversationFile(conversationId, filePath),
    onError(error) {
      if (getHttpStatus(error) !== 404) displayErrorToast(retrieveHttpErrorMessage(error));
    },
    meta: { disableToast: true },
  });
}
