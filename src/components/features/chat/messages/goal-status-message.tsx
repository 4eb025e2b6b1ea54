/*
 * Shows a goal as one line with its round, state and score, and offers a button to stop it while
 * it is active or to resume it after an interruption. To decide on resuming, the line is compared
 * with the newest goal update in the event store and with the current state in the goal store, so
 * a line that a newer update has followed loses the offer. A click starts a mutation for the
 * conversation, and the button stays disabled until that has settled.
 */
import { useMutation } from "@tanstack/react-query";
import { CircleCheck, CircleX } from "lucide-react";
import { useTranslation } from "react-i18next";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { connect } from "#/api/connect.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { BusySign } from "../steps/busy-sign.tsx";
import {
  interruptConversationById,
  resumeConversationGoal,
  stopConversationGoal,
} from "#/api/conversation-service/control-conversation.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { type GoalStatusValue, useGoalStore } from "#/stores/goal-store.ts";
import { isGoalUpdate } from "#/utils/conversations/event-guards.ts";
import { displayRequestErrorToast } from "#/utils/toasts.tsx";
import { GenericEventMessage } from "./generic-event-message.tsx";

/**
 * Typed as a Record over the statuses, so a status added to the type without a label here fails to
 * compile.
 */
const LABELS: Record<GoalStatusValue["status"], I18nKey> = {
  running: I18nKey.GOAL$STATUS_RUNNING,
  complete: I18nKey.GOAL$STATUS_COMPLETE,
  capped: I18nKey.GOAL$STATUS_CAPPED,
  interrupted: I18nKey.GOAL$STATUS_INTERRUPTED,
};

/** The agent would go on with what it is at, so it is stopped as well. */
async function stopGoal(conversationId: string): Promise<void> {
  // The backend is looked up when the goal is stopped, not when the button was drawn, and both
  // calls go through the same connection.
  const control = connect(getActiveBackend(), { stopConversationGoal, interruptConversationById });
  await control.stopConversationGoal(conversationId);
  // Runs only once the goal has been stopped. If the first call fails, its error ends the function
  // here, the agent is not interrupted and the button reports the failure.
  await control.interruptConversationById(conversationId);
}

/** An interrupted goal goes on from where it was left: only the newest one, while none is active. */
function useCanResume(
  { status }: GoalStatusValue,
  conversationId: string | null,
  eventId?: string,
) {
  const isInterrupted = status === "interrupted";
  // The selector returns a boolean, so the line redraws when the answer changes and not with each
  // new event. Asking for the status first spares other lines the search through the events. With
  // updates "older" and "newer" in that order, only a line with the id "newer" passes.
  const isLatest = useEventStore(
    ({ events }) =>
      isInterrupted && (eventId === undefined || events.findLast(isGoalUpdate)?.id === eventId),
  );
  // A conversation without a stored status counts as not active.
  const isAnyActive = useGoalStore(
    ({ statusByConversation }) => getOwn(statusByConversation, conversationId)?.active === true,
  );
  return isLatest && !isAnyActive;
}

function GoalButton({ isActive, conversationId }: { isActive: boolean; conversationId: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { mutate, isPending } = useMutation({
    mutationFn: isActive ? stopGoal : resumeConversationGoal,
    meta: { disableToast: true },
    // The text depends on what the button was doing, stopping or resuming.
    onError: (error) =>
      displayRequestErrorToast(
        error,
        t(isActive ? I18nKey.GOAL$STOP_FAILED : I18nKey.GOAL$RESUME_FAILED),
      ),
  });
  return (
    <button
      type="button"
      disabled={isPending}
      onClick={() => mutate(conversationId)}
      className="border-border text-foreground hover:bg-interactive-hover-low cursor-pointer rounded-md border px-2 py-0.5 text-xs disabled:cursor-not-allowed disabled:opacity-50"
    >
      {t(isActive ? I18nKey.GOAL$STOP : I18nKey.GOAL$RESUME)}
    </button>
  );
}

/**
 * Being active comes first, so the busy sign wins whatever the status says. Of the goals that have
 * ended, only a complete one gets the check; capped and interrupted ones share the cross.
 */
function GoalMark({ active, status }: GoalStatusValue) {
  if (active) return <BusySign />;
  return status === "complete" ? (
    <CircleCheck aria-hidden size={14} className="text-success shrink-0" />
  ) : (
    <CircleX aria-hidden size={14} className="text-muted shrink-0" />
  );
}

/** How far the agent has come with a goal that it works towards on its own. */
export function GoalStatusMessage({
  status: goal,
  eventId,
}: {
  status: GoalStatusValue;
  /** The update that the line stands for. Without it the line shows the goal as it is now. */
  eventId?: string;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Without a conversation there is nothing to control, so the button is left out even for an
  // active goal.
  const { conversationId } = useOptionalConversationId();
  const canResume = useCanResume(goal, conversationId, eventId);
  // Without a verdict neither the score nor the missing part is shown. The score is turned into a
  // rounded percentage, so 0.856 gives 86.
  const { active, objective, iteration, max_iterations, status, verdict } = goal;
  // A goal that is no longer active starts open, so that what is missing can be read at once. In
  // the list this holds only until the reader opens or closes the line.
  return (
    <GenericEventMessage
      chevronPosition="before"
      initiallyExpanded={!active}
      title={
        <span className="flex items-center gap-1.5">
          {t(I18nKey.GOAL$PREFIX)}
          <span className="text-text-secondary truncate" title={objective}>
            {objective}
          </span>
          <span>{t(I18nKey.GOAL$ROUND, { iteration, max: max_iterations })}</span>
          <span className="text-text-secondary">{t(LABELS[status])}</span>
          {verdict && (
            <span>{t(I18nKey.GOAL$SCORE, { score: Math.round(verdict.score * 100) })}</span>
          )}
          <GoalMark {...goal} />
        </span>
      }
      details={verdict?.missing && t(I18nKey.GOAL$MISSING, { missing: verdict.missing })}
      titleTrailing={
        conversationId &&
        (active || canResume) && <GoalButton isActive={active} conversationId={conversationId} />
      }
    />
  );
}
