/*
 * Answers "/btw" with a side question whose progress is kept in the btw store. Other texts, and
 * those without a conversation, go on to next; the command itself returns false, so no message
 * goes out. askBeside adds a pending entry and later settles it with the response or an error
 * text.
 */
import { useTranslation } from "react-i18next";
import { askAgentSideQuestion } from "#/api/conversation-service/control-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useBtwStore } from "#/stores/btw-store.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { readSlashCommand, type SendText } from "./slash-command.ts";

async function askBeside(conversationId: string, question: string): Promise<void> {
  const { addPending, resolve, fail } = useBtwStore.getState();
  // The id ties each outcome to its own entry, so several questions can be open and finish in any
  // order.
  const entryId = addPending(conversationId, question);
  try {
    const { response } = await askAgentSideQuestion(conversationId, question);
    resolve(conversationId, entryId, response);
  } catch (error) {
    fail(conversationId, entryId, getRequestErrorMessage(error, "Failed to ask agent"));
  }
}

/** "/btw …": a question beside the task, which the agent's main conversation never sees. */
export function useBtwCommand(conversationId: string | null, next: SendText): SendText {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (text) => {
    const question = readSlashCommand(text, "/btw");
    if (!conversationId || question === null) return next(text);
    // Not awaited, so the sender gets its false at once; askBeside catches a failed request
    // itself.
    if (question) void askBeside(conversationId, question);
    else displayErrorToast(t(I18nKey.CHAT_INTERFACE$BTW_QUESTION_REQUIRED));
    return false;
  };
}
