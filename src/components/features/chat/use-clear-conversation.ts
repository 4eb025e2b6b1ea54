import toast from "react-hot-toast";
import { useTranslation } from "react-i18next";
import { useNavigation } from "#/context/navigation-context.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useCreateConversation } from "#/hooks/conversations/use-create-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displayErrorToast, displaySuccessToast } from "#/utils/browser/toasts.tsx";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";

const TOAST_ID = "clear-conversation";

/** "/new": an empty conversation in the sandbox of the open one, which stays as it is. */
export function useClearConversation() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  const { data: record } = useConversationRecord();
  const { mutateAsync: create, isPending } = useCreateConversation({ disableToast: true });

  async function clear(): Promise<void> {
    if (isPending) return;
    toast.loading(t(I18nKey.CONVERSATION$CLEARING), { id: TOAST_ID });
    try {
      const { conversation_id } = await create({
        sandboxId: record?.sandbox_id ?? undefined,
        entryPoint: "new_command",
      });
      displaySuccessToast(t(I18nKey.CONVERSATION$CLEAR_SUCCESS));
      void navigate(`/conversations/${encodePathSegment(conversation_id)}`);
    } catch (failure) {
      const error =
        failure instanceof Error && failure.message
          ? failure.message
          : t(I18nKey.CONVERSATION$CLEAR_UNKNOWN_ERROR);
      displayErrorToast(t(I18nKey.CONVERSATION$CLEAR_FAILED, { error }));
    } finally {
      toast.dismiss(TOAST_ID);
    }
  }
  return { clear: () => void clear(), isClearing: isPending };
}
