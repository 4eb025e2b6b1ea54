/*
 * Sends the fixed build prompt: it switches the conversation to code mode, puts a pending message
 * into the store, then sends the same text with the same timestamp. A failed send marks that
 * pending message and isn't thrown on, so the caller's promise resolves either way. Without a
 * conversation id there is no pending message, and nothing is marked on failure.
 */
import { useCallback } from "react";
import { useTranslation } from "react-i18next";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { createMessageAction } from "../shared/message-action.ts";
import { useSendMessage } from "../shared/use-send-message.ts";

const BUILD_PROMPT = "Execute the plan based on the .agents_tmp/PLAN.md file.";

/** Has the agent carry out the plan that was made in plan mode. */
export function useHandleBuildPlanClick() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId } = useOptionalConversationId();
  const { send } = useSendMessage();

  const handleBuildPlanClick = useCallback(
    async (event?: Pick<Event, "preventDefault" | "stopPropagation">): Promise<void> => {
      event?.preventDefault();
      event?.stopPropagation();
      // The mode decides which agent gets the message.
      useConversationStore.getState().setConversationMode("code");

      const { enqueuePendingMessage, markPendingMessageError } = usePendingMessageStore.getState();
      const timestamp = new Date().toISOString();
      const pendingId =
        conversationId && enqueuePendingMessage({ conversationId, text: BUILD_PROMPT, timestamp });
      try {
        await send(createMessageAction(BUILD_PROMPT, [], [], timestamp));
      } catch (error) {
        // A thrown value that is no Error, or an Error with an empty message, gives an empty
        // reason, and the translated general text is used instead.
        const reason = error instanceof Error ? error.message : "";
        if (pendingId) {
          markPendingMessageError(
            pendingId,
            reason || t(I18nKey.CHAT_INTERFACE$FAILED_TO_SEND_MESSAGE),
          );
        }
      }
    },
    [conversationId, send, t],
  );
  return { handleBuildPlanClick };
}
