/*
 * Renames a conversation through the shared conversation change and confirms it with a toast. The
 * new title and the cleared title_generation are applied together, and go back together if the
 * renaming fails.
 */
import { useTranslation } from "react-i18next";
import { connect } from "#/api/connect.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displaySuccessToast } from "#/utils/toasts.tsx";
import { useConversationChange } from "./use-conversation-change.ts";

type Renaming = { conversationId: string; newTitle: string };

export function useUpdateConversationTitle() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const environment = useActiveBackend();
  return useConversationChange<Renaming>({
    // The toast comes after the awaited request, so a refused renaming throws before it and shows
    // no success.
    async send({ conversationId, newTitle }) {
      const service = connect(environment, AgentServerConversationService);
      await service.updateConversationTitle(conversationId, newTitle);
      displaySuccessToast(t(I18nKey.CONVERSATION$TITLE_UPDATED));
    },
    apply: (conversation, { newTitle }) => ({
      ...conversation,
      title: newTitle,
      title_generation: null,
    }),
    // After a failed change from A to B, a title that is C by now stays; only B goes back to A.
    undo(now, { title, title_generation }, renamed) {
      return now.title === renamed.title ? { ...now, title, title_generation } : now;
    },
  });
}
