import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useCallback } from "react";
import { useTranslation } from "react-i18next";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { withBackendSelectionParams } from "#/api/backend-registry/selection-links.ts";
import { connect } from "#/api/connect.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displaySuccessToastWithLink } from "#/utils/toasts.tsx";
import { setConversationState } from "#/utils/conversations/conversation-local-storage.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";

type Fork = {
  /** The last event that the new conversation has. */
  eventId: string;
  /** What the event says, when the user wants to say it anew: the conversation then ends before it. */
  editText?: string;
  title?: string;
};

const getMutationKey = (sourceId: string | null) => ["fork-conversation", sourceId];
const getPath = (conversationId: string) => `/conversations/${encodePathSegment(conversationId)}`;

/** Goes on from an older message in a new conversation, and opens that. */
export function useForkConversation(sourceId: string | null) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const queryClient = useQueryClient();
  const { currentPath, getCurrentPath = () => currentPath, navigate } = useNavigation();
  const { mutate } = useMutation({
    mutationKey: getMutationKey(sourceId),
    async mutationFn({ eventId, editText, title }: Fork): Promise<string> {
      if (!sourceId) throw new Error(t(I18nKey.CONVERSATION$BRANCH_MISSING_SOURCE));
      const environment = getActiveBackend();
      const service = connect(environment, AgentServerConversationService);
      const parentId = editText ? await service.getEventParentId(sourceId, eventId) : undefined;
      const fork = await service.forkConversation(sourceId, parentId ?? eventId, title);
      // Some servers copy more than they are asked to: the text would then be there twice.
      if (editText && parentId && fork.leaf_event_id === parentId) {
        setConversationState(fork.id, { draftMessage: editText.trim() });
      }
      return withBackendSelectionParams(getPath(fork.id), environment);
    },
    onSuccess(path) {
      void queryClient.invalidateQueries({ queryKey: CONVERSATION_QUERY_KEYS.lists });
      const open = () => void navigate(path);
      const isStillThere = sourceId && `${getCurrentPath()}/`.startsWith(`${getPath(sourceId)}/`);
      if (isStillThere) {
        open();
        return;
      }
      displaySuccessToastWithLink(
        t(I18nKey.CONVERSATION$BRANCHED),
        t(I18nKey.CHILD_CONVERSATION$OPEN),
        path,
        open,
      );
    },
  });
  return useCallback(
    (fork: Fork) => {
      // A second click would make a second conversation.
      if (queryClient.isMutating({ mutationKey: getMutationKey(sourceId) }) === 0) mutate(fork);
    },
    [queryClient, sourceId, mutate],
  );
}
