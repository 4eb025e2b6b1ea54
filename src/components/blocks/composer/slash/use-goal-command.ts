/*
 * Takes "/goal" texts out of the chain of senders and starts a goal on the conversation.
 * readSlashCommand strips the command and parseGoal splits off the limit. If the objective is
 * missing or the start fails, a toast appears and the whole text returns to the input.
 */
import { useTranslation } from "react-i18next";
import { startConversationGoal } from "#/api/conversation-service/control-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { displayErrorToast, displayRequestErrorToast } from "#/utils/toasts.tsx";
import { readSlashCommand, type SendText } from "./slash-command.ts";

/** "--max 5 …" limits the rounds. */
export function parseGoal(text: string): { objective: string; max_iterations?: number } {
  // The s flag lets the objective span lines. Without it a goal of several lines wouldn't match,
  // and "--max 5" would stay in its text.
  const limited = /^--max(?:=|\s+)(\d+)\s*(.*)$/s.exec(text);
  if (!limited) return { objective: text };
  const [, limit, objective = ""] = limited;
  const rounds = Number(limit);
  // Spreading false adds nothing, so a limit of 0 leaves max_iterations out.
  return { objective: objective.trim(), ...(rounds >= 1 && { max_iterations: rounds }) };
}

/** "/goal …": the agent works until a judge finds the objective reached. */
export function useGoalCommand(conversationId: string | null, next: SendText): SendText {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { restoreMessageToInput } = useConversationStore.getState();
  return (text) => {
    const rest = readSlashCommand(text, "/goal");
    if (!conversationId || rest === null) return next(text);
    const goal = parseGoal(rest);
    if (!goal.objective) {
      displayErrorToast(t(I18nKey.GOAL$OBJECTIVE_REQUIRED));
      restoreMessageToInput(text, conversationId);
      return false;
    }
    // False is returned before this request ends; a late failure still restores the text with its
    // command and limit.
    startConversationGoal(conversationId, goal).catch((error: unknown) => {
      displayRequestErrorToast(error, t(I18nKey.GOAL$START_FAILED));
      restoreMessageToInput(text, conversationId);
    });
    return false;
  };
}
