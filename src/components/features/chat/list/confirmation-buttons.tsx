/*
 * Puts the agent's open question to the user, with buttons and keys to accept or reject it. The
 * question is derived from the agent state, the stored events and the conversation record.
 * Answering marks the event as submitted in a small store shared by the module, which hides the
 * question at once; a failed request takes the mark back. Two hooks watch the drawn elements
 * through refs, and until both report true the buttons are disabled and the keys scroll down
 * instead of answering.
 */
import { useMutation } from "@tanstack/react-query";
import { TriangleAlert } from "lucide-react";
import { type RefObject, useEffect, useEffectEvent, useId, useMemo, useRef } from "react";
import { useTranslation } from "react-i18next";
import { create } from "zustand";
import { EventService } from "#/api/event-service.ts";
import { isMessageBegun } from "#/components/blocks/composer/text-box.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useAgentState } from "#/hooks/use-agent-state.ts";
import { useIsAnswerable } from "#/hooks/page/use-is-answerable.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { AgentState } from "#/types/agent-state.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { isActionEvent } from "#/utils/conversations/event-guards.ts";
import { ActionSecurityRisk } from "#/utils/conversations/execution-status.ts";
import { isMacPlatform } from "#/utils/browser/device.ts";
import { useOptionalScrollContext } from "../shared/chat-scroll-context.tsx";
import { hasTypedText } from "../use-plan-build-shortcut.ts";
import { WholeAction } from "../steps/whole-action.tsx";
import { findWaitingActions, type WaitingAction } from "./find-waiting-actions.ts";
import { QuestionAnnouncement } from "./question-announcement.tsx";
import { useReadFromStart } from "./use-read-from-start.ts";

/** The actions that the user has decided about, until the agent reports what it does. */
const useSubmittedConfirmations = create<{ eventIds: ReadonlySet<string> }>()(() => ({
  eventIds: new Set(),
}));

/**
 * Copies the set before changing it, so a set that was already handed out as store state stays as
 * its readers saw it.
 */
function setSubmitted(eventId: string, isSubmitted: boolean): void {
  const eventIds = new Set(useSubmittedConfirmations.getState().eventIds);
  if (isSubmitted) eventIds.add(eventId);
  else eventIds.delete(eventId);
  useSubmittedConfirmations.setState({ eventIds });
}

/**
 * `eventId` is the key of the submitted mark and stays in the browser, while `actionId` is sent
 * along with the answer.
 */
type Answer = {
  accept: boolean;
  eventId: string;
  /** What the user has read. When the answer arrives, the agent may ask about something else. */
  actionId: string | undefined;
};

/** What the agent waits to be allowed, with the way to say so. */
function usePendingConfirmation() {
  const isWaiting = useAgentState().curAgentState === AgentState.AWAITING_USER_CONFIRMATION;
  const actions = useWaitingActions(isWaiting);
  // Passes over events of the user, the environment and the planning agent: after an agent event A
  // and an environment event B, A is still the latest. Zustand compares results by identity, so
  // other new events cause no render from here.
  const latest = useEventStore(({ events }) =>
    events.findLast((event) => event.source === "agent" && !event.isFromPlanningAgent),
  );
  // The mark belongs to one event id. A later agent event therefore brings up a new question
  // without the old mark being cleared.
  const isSubmitted = useSubmittedConfirmations(({ eventIds }) => eventIds.has(latest?.id ?? ""));
  const { data: record } = useConversationRecord();
  const respond = useMutation({
    mutationKey: ["respond-to-confirmation"],
    mutationFn: async ({ accept, actionId }: Answer) => {
      // `answer` is handed out only when there is a record, so this mainly narrows the type for
      // the lines below.
      if (!record) return;
      const { id, conversation_url, session_api_key } = record;
      await EventService.respondToConfirmation(
        id,
        conversation_url ?? "",
        { accept, action_id: actionId },
        session_api_key,
      );
    },
    // Runs before `mutationFn`, so the question goes away when the answer is sent and not when the
    // reply comes.
    onMutate: ({ eventId }) => setSubmitted(eventId, true),
    // The agent still waits, so the user must be able to answer again.
    onError: (_error, { eventId }) => setSubmitted(eventId, false),
  });

  // Stands below all hooks, because an earlier return would change their order between renders.
  if (!isWaiting || !latest || !record || isSubmitted) return null;
  return {
    event: latest,
    actions,
    // Holds the event and actions of the render it was made in, so the answer names what was on
    // the screen. With waiting actions [a, b] it sends the id of b; with none, `action_id` is
    // undefined.
    answer: (accept: boolean) =>
      respond.mutate({ accept, eventId: latest.id, actionId: actions.at(-1)?.id }),
  };
}

/** All that an answer holds for. */
function useWaitingActions(isAsking: boolean) {
  // Selects null while nothing is asked, so arriving events neither cause a render from here nor
  // start a new search.
  const events = useEventStore((store) => (isAsking ? store.events : null));
  return useMemo(() => (events ? findWaitingActions(events) : []), [events]);
}

/** What the agent wants to do, whole, with the answers. */
function Question({
  event,
  actions,
  questionRef,
  startRef,
  answersRef,
  isReady,
  onAnswer,
}: {
  /**
   * Read for its risk alone; what is drawn comes from `actions`.
   */
  event: ConversationEvent;
  actions: readonly WaitingAction[];
  /** Without the answers. */
  questionRef: RefObject<HTMLDivElement | null>;
  startRef: RefObject<HTMLDivElement | null>;
  answersRef: RefObject<HTMLDivElement | null>;
  isReady: boolean;
  onAnswer: (accept: boolean) => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Ties both buttons to the question through `aria-describedby`, so that focusing one also tells
  // what it is about.
  const actionsId = useId();
  const isMac = isMacPlatform();
  // One action of high risk is enough for the warning. The event itself is checked too, which
  // matters when `actions` is empty.
  const isRisky = [event, ...actions].some(
    (action) => isActionEvent(action) && action.security_risk === ActionSecurityRisk.HIGH,
  );
  // Drawn in this order, rejection first. `label` is the visible text and `name` the accessible
  // one. The hints are only text: the keys themselves are checked in `handleKey`, so a change to
  // one needs a change to the other.
  const buttons = [
    {
      accept: false,
      label: I18nKey.BUTTON$CANCEL,
      name: I18nKey.ACTION$REJECT,
      tooltip: I18nKey.CHAT_INTERFACE$USER_REJECTED,
      hint: isMac ? "⇧⌘⌫" : "Ctrl+⇧+⌫",
    },
    {
      accept: true,
      label: I18nKey.CHAT_INTERFACE$INPUT_CONTINUE_MESSAGE,
      name: I18nKey.ACTION$CONFIRM,
      tooltip: I18nKey.CHAT_INTERFACE$USER_CONFIRMED,
      hint: isMac ? "⌘↩" : "Ctrl+↩",
    },
  ];
  return (
    <div data-testid="confirmation" className="flex flex-col gap-3 pt-2">
      <div ref={questionRef} id={actionsId} className="relative flex flex-col gap-3">
        {/* As much as someone has to see of its beginning. */}
        <div ref={startRef} className="pointer-events-none absolute h-16 w-px" />
        {isRisky && (
          <div className="bg-danger-soft text-danger-soft-foreground flex items-center gap-2.5 rounded-lg px-3 py-2 text-sm">
            <TriangleAlert aria-hidden size={18} className="shrink-0" />
            <span className="font-semibold whitespace-nowrap">{t(I18nKey.COMMON$HIGH_RISK)}</span>
            {t(I18nKey.CHAT_INTERFACE$HIGH_RISK_WARNING)}
          </div>
        )}
        {actions.map((action) => (
          <WholeAction key={action.id} event={action} />
        ))}
      </div>
      <div ref={answersRef} className="flex flex-wrap items-center justify-between gap-3">
        <p className="text-sm font-medium">{t(I18nKey.CHAT_INTERFACE$USER_ASK_CONFIRMATION)}</p>
        <div className="flex gap-2">
          {buttons.map(({ accept, label, name, tooltip, hint }) => (
            <StyledTooltip key={label} content={t(tooltip)} placement="top">
              <BrandButton
                type="button"
                variant={accept ? "primary" : "secondary"}
                ariaLabel={t(name)}
                aria-describedby={actionsId}
                isDisabled={!isReady}
                onClick={() => onAnswer(accept)}
              >
                {t(label)}
                <span aria-hidden className="hidden text-xs opacity-60 sm:inline">
                  {hint}
                </span>
              </BrandButton>
            </StyledTooltip>
          ))}
        </div>
      </div>
    </div>
  );
}

export function ConfirmationButtons() {
  const pending = usePendingConfirmation();
  const questionRef = useRef<HTMLDivElement>(null);
  const startRef = useRef<HTMLDivElement>(null);
  const isStartSeen = useReadFromStart(startRef, pending?.event.id);
  const answersRef = useRef<HTMLDivElement>(null);
  // The hook has to stand to the left of `&&`. On the right it would be skipped while
  // `isStartSeen` is false, and React needs the same hooks in each render.
  const isReady = useIsAnswerable(answersRef, pending?.event.id) && isStartSeen;
  const scroll = useOptionalScrollContext();
  // An effect event sees the current `isReady` and `pending`, although the listener is not
  // registered again when they change.
  const handleKey = useEffectEvent((event: KeyboardEvent) => {
    // A key that is held down must not answer a question that appears in the meantime.
    if (event.repeat || !(event.metaKey || event.ctrlKey)) return;
    // Ctrl+Shift+Backspace rejects. Ctrl+Backspace without Shift is neither this nor Enter and is
    // left alone, while Enter accepts with or without Shift.
    const isRejection = event.shiftKey && event.key === "Backspace";
    if (!isRejection && event.key !== "Enter") return;
    // With text begun, or a modal open, the keys belong to something else. The return comes before
    // `preventDefault`, so they keep their usual effect there.
    const isWriting = isMessageBegun() || hasTypedText(document.activeElement);
    const isCovered = document.querySelector("[aria-modal=true]") !== null;
    if (isWriting || isCovered) return;
    event.preventDefault();
    // Before the question counts as read, the press brings the user further down instead of
    // answering. Without a scroll context it does nothing.
    if (isReady) pending?.answer(!isRejection);
    else scroll?.scrollDomToBottom();
  });
  const isShown = pending !== null;
  // Depends on whether a question is shown, not on which one, so the listener stays in place when
  // one question follows another.
  useEffect(() => {
    if (!isShown) return;
    // Before the composer, which sends its text with the same keys and is empty afterwards.
    document.addEventListener("keydown", handleKey, true);
    // The capture flag must match the one used for adding, or the listener would not be removed.
    return () => document.removeEventListener("keydown", handleKey, true);
  }, [isShown]);
  // The announcement stays mounted when nothing is pending and gets an undefined subject then;
  // only the question comes and goes.
  return (
    <>
      <QuestionAnnouncement questionRef={questionRef} subject={pending?.event.id} />
      {pending && (
        <Question
          questionRef={questionRef}
          event={pending.event}
          actions={pending.actions}
          startRef={startRef}
          answersRef={answersRef}
          isReady={isReady}
          onAnswer={pending.answer}
        />
      )}
    </>
  );
}
