/*
 * Creates a conversation in the sandbox of the open one and navigates to it, with toasts for
 * progress and outcome. The backend is noted before the request, and the result is used only if
 * that backend is still active afterwards. `isClearing` spans both the request and the wait for
 * the route to change, and a call made while it is set does nothing.
 */
import { useState } from "react";
import toast from "react-hot-toast";
import { useTranslation } from "react-i18next";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { isActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useCreateConversation } from "#/hooks/launch/use-create-conversation.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displayErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";

/**
 * A fixed id lets the `finally` block dismiss the loading toast without touching the success or
 * error toast.
 */
const TOAST_ID = "clear-conversation";

/** "/new": an empty conversation in the sandbox of the open one, which stays as it is. */
export function useClearConversation() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  const { conversationId } = useOptionalConversationId();
  const { data: record } = useConversationRecord();
  const { mutateAsync: create, isPending } = useCreateConversation({ disableToast: true });
  /** The page has not gone to the next conversation yet. */
  const [leftId, setLeftId] = useState<string | null>(null);
  // Once the request succeeds it is no longer pending, yet the old page is still open. `leftId`
  // bridges that gap and stops matching by itself when the id changes. The null check matters when
  // no conversation is open, as both ids would then be null and equal.
  const isClearing = isPending || (leftId !== null && leftId === conversationId);

  async function clear(): Promise<void> {
    if (isClearing) return;
    const environment = getActiveBackend();
    toast.loading(t(I18nKey.CONVERSATION$CLEARING), { id: TOAST_ID });
    try {
      const { conversation_id, failure } = await create({
        sandboxId: record?.sandbox_id ?? undefined,
        entryPoint: "new_command",
      });
      // A failure that comes back as a value is thrown, so it is reported the same way as a
      // request that fails.
      if (failure !== null) throw new Error(failure);
      // On the backend where the user is now, there is no such conversation.
      if (!isActiveEnvironment(environment)) return;
      setLeftId(conversationId);
      displaySuccessToast(t(I18nKey.CONVERSATION$CLEAR_SUCCESS));
      void navigate(`/conversations/${encodePathSegment(conversation_id)}`);
    } catch (failure) {
      const unknown = t(I18nKey.CONVERSATION$CLEAR_UNKNOWN_ERROR);
      const error = getApiErrorMessage(failure, unknown);
      displayErrorToast(t(I18nKey.CONVERSATION$CLEAR_FAILED, { error }));
    } finally {
      // This also runs after the early return for a changed backend, which would otherwise leave
      // the loading toast standing.
      toast.dismiss(TOAST_ID);
    }
  }
  return { clear: () => void clear(), isClearing };
}
