/*
 * Stops a conversation and keeps the user informed by toasts from start to end. The cached record
 * changes only after the server has agreed, so a failure has nothing to roll back. The id of the
 * loading toast travels from onMutate to onSettled as the mutation's context.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import toast from "react-hot-toast";
import { useTranslation } from "react-i18next";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { stopConversationRuntime } from "#/api/conversation-service/control-conversation.ts";
import { patchCachedConversation } from "./cached-conversations.ts";
import { CONVERSATION_QUERY_KEYS, STOP_CONVERSATION_MUTATION_KEY } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { displayErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";

/** On a cloud the whole sandbox stops, on an agent server the agent. */
export function useStopConversation() {
  const { t } = useTranslation();
  const queryClient = useQueryClient();
  const { conversationId: openId, navigate } = useNavigation();
  // Chooses the wording of the toasts, and whether a stop also takes away the conversation's
  // address.
  const hasSandbox = offers(useActiveBackend().backend, "sandboxes");
  return useMutation({
    mutationKey: STOP_CONVERSATION_MUTATION_KEY,
    mutationFn: ({ conversationId }: { conversationId: string }) =>
      stopConversationRuntime(conversationId),
    async onMutate() {
      const toastId = toast.loading(
        t(hasSandbox ? I18nKey.TOAST$STOPPING_SANDBOX : I18nKey.TOAST$STOPPING_CONVERSATION),
      );
      // An older answer that arrived during the stop could put the running status back over the
      // patch.
      await queryClient.cancelQueries({ queryKey: CONVERSATION_QUERY_KEYS.lists });
      return { toastId };
    },
    onSuccess(_answer, { conversationId }) {
      displaySuccessToast(
        t(hasSandbox ? I18nKey.TOAST$SANDBOX_STOPPED : I18nKey.TOAST$CONVERSATION_STOPPED),
      );
      // Without a sandbox the spread adds no key at all, so conversation_url keeps its cached
      // value instead of becoming null.
      patchCachedConversation(queryClient, conversationId, {
        execution_status: "paused",
        ...(hasSandbox && { conversation_url: null }),
      });
      // Leaves the page only if the stopped conversation is the open one; stopping another from a
      // list keeps the user in place.
      if (conversationId === openId) void navigate("/conversations");
    },
    onError: () => displayErrorToast(t(I18nKey.TOAST$FAILED_TO_STOP_CONVERSATION)),
    onSettled(_answer, _error, _conversation, context) {
      toast.dismiss(context?.toastId);
      // A list whose first load was cancelled above would stay empty.
      void queryClient.invalidateQueries({ queryKey: CONVERSATION_QUERY_KEYS.lists });
    },
    meta: { disableToast: true },
  });
}
