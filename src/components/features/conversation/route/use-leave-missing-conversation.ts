/*
 * Takes the user away from a conversation that the caller reports as missing. Where the backend
 * offers accounts and the id isn't a task's, it first asks for the shared view. If there is one,
 * it replaces the address; if the answer is null, a toast and the conversation list follow. Until
 * there is an answer, nothing happens.
 */
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { takeBackFirstMessage } from "#/hooks/sending/take-back-first-message.ts";
import { getFirstMessage } from "#/utils/conversations/first-message.ts";
import { isTaskConversationId } from "#/utils/conversations/conversation-local-storage.ts";
import { forgetLastConversation } from "#/utils/conversations/last-conversation.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import { useSharedConversation } from "#/hooks/conversations/use-shared-conversation.ts";

/** Leads to the shared view of a conversation that isn't the user's, or home when there is none. */
export function useLeaveMissingConversation(conversationId: string, isMissing: boolean): void {
  const { t } = useTranslation();
  const { navigate } = useNavigation();
  const { backend, orgId } = useActiveBackend();
  const canBeShared = offers(backend, "accounts") && !isTaskConversationId(conversationId);
  const { data: shared } = useSharedConversation(conversationId, {
    enabled: isMissing && canBeShared,
    showErrorToast: true,
  });
  const isShared = isMissing && Boolean(shared);
  // Null is the answer that nothing is shared, while undefined means that no answer has come, so
  // the comparison has to stay strict. Otherwise the user would be sent away while the request
  // still runs.
  const isGone = isMissing && (!canBeShared || shared === null);

  const reportedId = useRef<string | null>(null);
  useEffect(() => {
    if (isShared) {
      void navigate(`/shared/conversations/${encodePathSegment(conversationId)}`, {
        replace: true,
      });
    } else if (isGone && reportedId.current !== conversationId) {
      // The effect runs again when the backend, navigate or t changes. Noting the id first keeps
      // one missing conversation from being reported twice.
      reportedId.current = conversationId;
      forgetLastConversation(backend.id, orgId);
      displayErrorToast(t(I18nKey.CONVERSATION$NOT_EXIST_OR_NO_PERMISSION));
      if (getFirstMessage(conversationId)) takeBackFirstMessage(conversationId);
      void navigate("/conversations");
    }
  }, [isShared, isGone, conversationId, backend.id, orgId, navigate, t]);
}
