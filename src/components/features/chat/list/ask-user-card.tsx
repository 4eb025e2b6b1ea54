/*
 * Shows a question that the agent asks, and sends the user's answer to it. `AskUserCard` has two
 * looks: a form while the question can be answered here, otherwise a plain list of the options
 * with a status line. The form hands its answer to `send` from `useAnswer`, which posts it and
 * puts the returned event into the event store. What closes a question is the `closure` prop or,
 * until that arrives, the card's own `isAnswered` state. Drafts live in a store outside of the
 * components, under the question's id.
 */
import { useQueryClient } from "@tanstack/react-query";
import { HttpError, type ToolRecord } from "@velquin/agent-server-client";
import { Check } from "lucide-react";
import { type FormEvent, useId, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { create } from "zustand";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { MESSAGE_BOX_NAME } from "#/components/blocks/composer/text-box.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import {
  experimentalFeaturesQueryKey,
  useIsExperimentalFeatureOn,
} from "#/hooks/settings/use-experimental-features.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useEventStore } from "#/stores/event-store.ts";
import type { AskUserClosure } from "#/utils/conversations/ask-user-answers.ts";
import { isAskUserAnswerEvent } from "#/utils/conversations/chat-visibility.ts";
import { isMessageEvent } from "#/utils/conversations/event-guards.ts";
import { cn } from "#/utils/cn.ts";
import { readText } from "#/utils/conversations/tool-record.ts";
import { ReactionBar } from "../messages/reaction-bar.tsx";
import { type AskUserOption, readAskUserOptions } from "./read-ask-user-options.ts";

const ASK_USER_FEATURE_KEY = "ask_user";

/**
 * An option, the user's own words, or both. The index counts in the order that
 * `readAskUserOptions` gives, so the options must not be sorted or filtered for display.
 */
type Answer = { optionIndex?: number; text?: string };

/** Answers that are being written, by question: a row goes when it is out of view. */
const useDrafts = create<Readonly<Record<string, string>>>()(() => ({}));

/** Sends one answer at a time, and takes what the server makes of it into the conversation. */
function useAnswer(askId: string) {
  const { conversationId } = useOptionalConversationId();
  const { data: record } = useConversationRecord();
  const { backend } = useActiveBackend();
  const queryClient = useQueryClient();
  // A ref changes at once, but state only with the next render: two quick clicks could both still
  // see `isSending` as false. The second one finds this set and returns.
  const isInFlight = useRef(false);
  const [isSending, setIsSending] = useState(false);
  // Bridges the time until the closing event reaches the card through its props. It is lost when
  // the card unmounts.
  const [isAnswered, setIsAnswered] = useState(false);
  const [error, setError] = useState<I18nKey | null>(null);

  async function send(answer: Answer): Promise<void> {
    if (!conversationId || isInFlight.current) return;
    isInFlight.current = true;
    setIsSending(true);
    setError(null);
    // Noted before the request, to be compared after it: the user may have moved on while the
    // answer was on its way.
    const { loadedConversationScope } = useEventStore.getState();
    try {
      // The loaded record may belong to another conversation than the one on screen. Its address
      // and session key are passed on only if the ids match.
      const event = await AgentServerConversationService.answerAskUser(
        conversationId,
        askId,
        answer,
        record?.id === conversationId
          ? { conversationUrl: record.conversation_url, sessionApiKey: record.session_api_key }
          : undefined,
      );
      const store = useEventStore.getState();
      // The store holds the events of one conversation. If the user has gone from A to B in the
      // meantime, or A is loaded under another scope, the event of A must not be added to what is
      // there now.
      const isStillOpen =
        store.loadedConversationId === conversationId &&
        store.loadedConversationScope === loadedConversationScope;
      if (isStillOpen) store.addEvent(event);
      setIsAnswered(true);
      // Zustand merges this into the state, so the drafts of other questions stay.
      useDrafts.setState({ [askId]: "" });
    } catch (failure) {
      // A failure without an HTTP answer, such as a lost connection, has no status and is reported
      // as not sent.
      const status = failure instanceof HttpError ? failure.status : null;
      // The server has kept the answer and only can't go on with it yet.
      if (status === 429) setIsAnswered(true);
      setError(status === 429 ? I18nKey.ASK_USER$SAVED_NOT_RUNNING : I18nKey.ASK_USER$SEND_FAILED);
      // After a failure it is not certain here what the server has stored, so the history is
      // marked as stale and read again.
      void queryClient.invalidateQueries({
        queryKey: CONVERSATION_QUERY_KEYS.history(conversationId),
      });
      // The form depends on the experimental feature being on. If the features read anew say that
      // it is off, the card changes to the list.
      if (status === 409) {
        void queryClient.invalidateQueries({ queryKey: experimentalFeaturesQueryKey(backend) });
      }
    } finally {
      // Runs after success and failure alike, so a failed answer can be sent again.
      isInFlight.current = false;
      setIsSending(false);
    }
  }
  return { conversationId, send, isSending, isAnswered, error };
}

/**
 * Offers two ways to answer: a click on an option sends its index along with any words typed so
 * far, and the send button sends the words alone.
 */
function QuestionForm({
  askId,
  options,
  recommended,
  isSending,
  onAnswer,
}: {
  askId: string;
  options: AskUserOption[];
  /**
   * Comes unchecked from the agent. It is compared strictly with the index, so a 1 marks the
   * second option, while the text "1" or a number out of range marks none.
   */
  recommended: unknown;
  isSending: boolean;
  onAnswer: (answer: Answer) => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Selects a single string, so typing into one question doesn't render the others again.
  const text = useDrafts((drafts) => drafts[askId] ?? "");
  // Blank text gives an empty object, which adds nothing when it is spread into an option's
  // answer: the `text` property is then absent instead of empty. "  Green " becomes "Green".
  const own = text.trim() ? { text: text.trim() } : {};
  const submit = (event: FormEvent) => {
    // Keeps the browser from submitting the form itself, which would load the page anew.
    event.preventDefault();
    if (own.text) onAnswer(own);
  };
  return (
    <form onSubmit={submit} className="flex flex-col gap-3">
      <div className="flex flex-col gap-2">
        {options.map(({ label, consequence }, index) => (
          <button
            key={label}
            type="button"
            disabled={isSending}
            onClick={() => onAnswer({ optionIndex: index, ...own })}
            className="border-border hover:bg-interactive-hover flex cursor-pointer flex-col gap-0.5 rounded-lg border px-3 py-2 text-start text-sm disabled:cursor-not-allowed disabled:opacity-50"
          >
            <span className="flex flex-wrap items-baseline gap-2 font-medium">
              <bdi>{label}</bdi>
              {index === recommended && (
                <span className="text-muted text-xs font-normal">
                  {t(I18nKey.ASK_USER$RECOMMENDED)}
                </span>
              )}
            </span>
            {consequence && (
              <span className="text-muted">
                <bdi>{consequence}</bdi>
              </span>
            )}
          </button>
        ))}
      </div>
      <label className="flex flex-col gap-1 text-sm">
        <span className="text-muted">{t(I18nKey.ASK_USER$YOUR_WORDS)}</span>
        <textarea
          rows={2}
          value={text}
          disabled={isSending}
          onChange={({ currentTarget }) => useDrafts.setState({ [askId]: currentTarget.value })}
          className="border-border-input bg-surface rounded-md border px-3 py-2"
        />
      </label>
      <BrandButton
        type="submit"
        variant="primary"
        isDisabled={isSending || !own.text}
        aria-busy={isSending}
        className="self-end"
      >
        {t(I18nKey.ASK_USER$SEND)}
      </BrandButton>
    </form>
  );
}

/** A question of the agent: with its answers to choose from, and later with what became of it. */
export function AskUserCard({
  askId,
  action,
  planner,
  closure,
  readOnly,
}: {
  askId: string;
  action: ToolRecord;
  /** Asked by the planning agent, which has a conversation of its own. */
  planner: boolean;
  closure?: AskUserClosure;
  readOnly: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Several questions can be on the page at once, and each needs its own id for the heading that
  // names it.
  const headingId = useId();
  const isFeatureOn = useIsExperimentalFeatureOn(ASK_USER_FEATURE_KEY);
  // The card hides the error once something else has closed the question. After a 429 `isAnswered`
  // is set, so the notice that the answer is saved stays even when the closing event arrives.
  const { conversationId, send, isSending, isAnswered, error } = useAnswer(askId);

  const closing = closure?.closing;
  // A question can also be closed by something that isn't an answer to it. Only an answer event
  // with this `askId` gives a chosen option and text to show.
  const answer =
    closing && isAskUserAnswerEvent(closing) && closing.ask_id === askId ? closing : undefined;
  const isOpen = !closing && !isAnswered;
  // A question that is open may still not be answerable here: with the feature off, for the
  // planning agent, in a read-only view or without a conversation. It then appears as a list with
  // a status that tells why.
  const isInteractive = isOpen && isFeatureOn && !planner && !readOnly && conversationId !== null;
  const options = readAskUserOptions(action);

  function getStatus(): I18nKey {
    // Comes first because `isAnswered` can be true while `closing` is still missing.
    if (answer || isAnswered) return I18nKey.ASK_USER$ANSWERED;
    if (closing) {
      return isMessageEvent(closing)
        ? I18nKey.ASK_USER$ANSWERED_IN_CHAT
        : I18nKey.ASK_USER$SUPERSEDED;
    }
    // From here on the question is open but can't be answered. The planner is named before the
    // read-only view if both apply; what remains is a feature that is off, or no conversation.
    if (planner) return I18nKey.ASK_USER$PLANNER;
    return readOnly ? I18nKey.ASK_USER$WAITING : I18nKey.ASK_USER$DISABLED;
  }

  return (
    <section
      aria-labelledby={headingId}
      data-testid="ask-user-card"
      data-serves-field={MESSAGE_BOX_NAME}
      className="border-border bg-surface-raised flex flex-col gap-3 rounded-xl border p-4"
    >
      <h2 id={headingId} className="font-sans text-sm font-semibold whitespace-pre-wrap">
        <bdi>{readText(action.question)}</bdi>
      </h2>
      {isInteractive ? (
        <QuestionForm
          askId={askId}
          options={options}
          recommended={action.recommended}
          isSending={isSending}
          onAnswer={(chosen) => void send(chosen)}
        />
      ) : (
        <>
          <ul className="flex flex-col gap-1 text-sm">
            {options.map(({ label, consequence }, index) => {
              // Without an answer event this is false for each option, and so it is for an answer
              // in words alone. Just after sending, the list can therefore stand without a mark
              // until the event arrives.
              const isChosen = answer?.option_index === index;
              return (
                <li
                  key={label}
                  className={cn("flex items-center gap-2", !isChosen && "text-muted")}
                >
                  {isChosen && (
                    <Check role="img" aria-label={t(I18nKey.ASK_USER$ANSWERED)} size={14} />
                  )}
                  <bdi className={cn(isChosen && "font-medium")}>{label}</bdi>
                  {isOpen && index === action.recommended && t(I18nKey.ASK_USER$RECOMMENDED)}
                  {isOpen && <bdi>{consequence}</bdi>}
                </li>
              );
            })}
          </ul>
          {answer?.text && <p className="text-sm whitespace-pre-wrap">{answer.text}</p>}
          <p role="status" className="text-muted text-xs">
            {t(getStatus())}
          </p>
          {answer && closure?.delivery && (
            <ReactionBar
              eventId={closure.delivery.id}
              author="user"
              isFromPlanningAgent={planner}
            />
          )}
        </>
      )}
      {error && (!closing || isAnswered) && (
        <p role="alert" className="text-danger text-sm">
          {t(error)}
        </p>
      )}
    </section>
  );
}
