/*
 * Changes the public flag of a conversation in the cache first and on the server after that. The
 * records as they were go from onMutate to onError, which puts them back when the server refuses.
 * In either case the details and the lists are then marked stale, so that the server has the last
 * word.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";

/** Whether everybody who has the link may read the conversation. */
export function useUpdateConversationPublicFlag() {
  const { t } = useTranslation();
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: ({ conversationId, isPublic }: { conversationId: string; isPublic: boolean }) =>
      AgentServerConversationService.updateConversationPublicFlag(conversationId, isPublic),
    async onMutate({ conversationId, isPublic }) {
      const queryKey = CONVERSATION_QUERY_KEYS.detailsOf(conversationId);
      // Has to come before the records are read and changed: a read still under way could
      // otherwise write the old flag over the new one.
      await queryClient.cancelQueries({ queryKey });
      // The key matches by prefix, so one conversation can have several entries. Each is kept
      // along with its own key.
      const records = queryClient.getQueriesData<AppConversation | null>({ queryKey });
      // An entry that is null or not loaded yet stays as it is.
      queryClient.setQueriesData<AppConversation | null>(
        { queryKey },
        (record) => record && { ...record, public: isPublic },
      );
      return { records };
    },
    onError(_error, _flag, context) {
      context?.records.forEach(([key, record]) => queryClient.setQueryData(key, record));
      displayErrorToast(t(I18nKey.CONVERSATION$FAILED_TO_UPDATE_PUBLIC_SHARING));
    },
    onSettled: (_answer, _error, { conversationId }) =>
      Promise.all(
        [CONVERSATION_QUERY_KEYS.detailsOf(conversationId), CONVERSATION_QUERY_KEYS.lists].map(
          (queryKey) => queryClient.invalidateQueries({ queryKey }),
        ),
      ),
    meta: { disableToast: true },
  });
}
