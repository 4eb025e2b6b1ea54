/*
 * Draws a conversation as a list of rows with the notes, cards and signs that belong to it. Events
 * come in as props and are turned into keyed rows; from the last of these and the agent's state it
 * is worked out which group is live and whether a thinking sign is needed. One render function
 * then draws any row, for the virtual list as well as for the whole one. Pending messages and
 * secret requests stand beside their row when it has a place for them, and otherwise below the
 * list.
 */
import { memo, type ReactNode, useCallback, useEffect, useMemo } from "react";
import { useTranslation } from "react-i18next";
import { useAgentState } from "#/hooks/use-agent-state.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { usePlanningAgentState } from "#/hooks/use-planning-agent-state.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { AgentState } from "#/types/agent-state.ts";
import type { ConversationEvent, UiEvent } from "#/types/conversation-event.ts";
import { isAskUserObservation } from "#/utils/conversations/chat-visibility.ts";
import {
  isACPToolCallEvent,
  isActionEvent,
  isAgentErrorEvent,
  isFinishAction,
  isMessageEvent,
  isStreamingDeltaEvent,
  isUserMessageEvent,
} from "#/utils/conversations/event-guards.ts";
import { ReadEventsContext } from "../messages/message-notes.ts";
import { MessageOffersContext } from "../messages/message-offers.ts";
import { ModelSwitchMessages } from "../messages/model-switch-messages.tsx";
import { BusySign } from "../steps/busy-sign.tsx";
import { useExpansionStore } from "../steps/expansion.ts";
import type { KeyedRow } from "./build-conversation-rows.ts";
import { ConfirmationButtons } from "./confirmation-buttons.tsx";
import { ConversationRowView } from "./conversation-row-view.tsx";
import { type ConversationRow, type GroupRow, type Step } from "./group-conversation-rows.ts";
import { useRowHeights, VirtualRowList, WholeRowList } from "./row-list.tsx";
import { RowOpenStateProvider, useNewRowOpenState } from "./row-open-state.ts";
import { SecretRequestCard } from "./secret-request-card.tsx";
import { useConversationRows } from "./use-conversation-rows.ts";
import { useMessageOffers } from "./use-message-offers.ts";
import { findRequestPlaces, useConversationSecretRequests } from "./use-secret-requests.ts";

type MessagesProps = {
  messages: readonly UiEvent[];
  allEvents: readonly ConversationEvent[];
  hasOlderEvents?: boolean;
  /** What the user has sent and the server hasn't confirmed. */
  pendingMessages?: ReactNode;
  /** The start for which those messages wait. */
  pendingSessionId?: string;
  readOnly?: boolean;
  /** Null until it is there. Without one every row is drawn, however many there are. */
  scrollParent?: HTMLElement | null;
};

/** Errors come after the call that they end. */
function hasFailed(id: string, toolCallId: string, events: readonly ConversationEvent[]): boolean {
  // Searching from the end stops at the newest match. If that is the call itself, no error has
  // followed it, and an older error with the same tool call id doesn't count. Without any match
  // the call hasn't failed.
  const end = events.findLast(
    (event) => event.id === id || (isAgentErrorEvent(event) && event.tool_call_id === toolCallId),
  );
  return end !== undefined && isAgentErrorEvent(end);
}

/** The step of the group that waits for its result. */
function findLiveStep({ steps }: GroupRow, events: readonly ConversationEvent[]): Step | undefined {
  // A step that already holds an observation never matches, so the first call still without a
  // result is taken. Failed calls need the look into all events, as the error is an event of its
  // own.
  return steps.find(({ event }) =>
    isACPToolCallEvent(event)
      ? event.status === "pending" || event.status === "in_progress"
      : isActionEvent(event) && !hasFailed(event.id, event.tool_call_id, events),
  );
}

/** The events that a note or card may follow. What followed a call follows its result as well. */
function getAnchorIds(row: ConversationRow): string[] {
  if (row.kind === "thought") return [];
  const steps = row.kind === "group" ? row.steps : [row];
  // An answered step gives two ids, such as "1" and "1+", so a note tied to either finds the row.
  return steps.flatMap(({ event, action }) => (action ? [action.id, event.id] : [event.id]));
}

/** Someone speaks, rather than works. */
const isSpoken = (row: ConversationRow): boolean =>
  row.kind === "thought" ||
  (row.kind === "single" &&
    (isMessageEvent(row.event) || isStreamingDeltaEvent(row.event) || isFinishAction(row.event)));

const isFromUser = (row: ConversationRow): boolean =>
  row.kind === "single" && isUserMessageEvent(row.event);

function useIsAgentWorking(): boolean {
  const { curAgentState } = useAgentState();
  const { isPlanningAgentRunning } = usePlanningAgentState();
  return curAgentState === AgentState.RUNNING || isPlanningAgentRunning;
}

function ThinkingRow() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div role="status" className="text-muted flex items-center gap-1.5 py-0.5 text-sm">
      <BusySign />
      {t(I18nKey.ACTION_MESSAGE$THINK)}
    </div>
  );
}

function ConversationMessages({
  conversationId,
  messages,
  allEvents,
  hasOlderEvents = false,
  pendingMessages,
  pendingSessionId,
  readOnly = false,
  scrollParent,
}: MessagesProps & { conversationId: string | null }) {
  const { rows, keys, switchAnchors } = useConversationRows({
    conversationId,
    messages,
    allEvents,
    hasOlderEvents,
  });
  const openState = useNewRowOpenState();
  const isWorking = useIsAgentWorking();
  const isAsking = useAgentState().curAgentState === AgentState.AWAITING_USER_CONFIRMATION;
  const { listRef, heights, isLong } = useRowHeights(rows.length, scrollParent);
  useEffect(() => {
    // getState reads the store without subscribing, so opening a row doesn't render the whole list
    // again. Entries whose row is gone are dropped, and with nothing expanded the store is left
    // alone.
    const { expanded, prune } = useExpansionStore.getState();
    if (Object.keys(expanded).length > 0) prune(new Set(keys));
  }, [keys]);

  // A form must not vanish while its row is out of view: in a long list it stands at the end.
  const requests = useConversationSecretRequests(readOnly ? null : conversationId);
  const requestPlaces = useMemo(
    () => findRequestPlaces(isLong ? [] : requests, messages),
    [isLong, requests, messages],
  );
  // Requests are later matched against these by identity, so the map must hold the same objects as
  // the list, or a placed card would show a second time at the end.
  const placedRequests = [...requestPlaces.values()];

  const lastRow = rows.at(-1);
  // A step goes on while the user writes below it.
  const lastWork = rows.findLast(({ row }) => !isFromUser(row));
  // Undefined when the agent's last row is a message or another single row: then no group can be
  // live.
  const lastGroup = lastWork?.row.kind === "group" ? lastWork.row : undefined;
  // Nobody should allow a step that a summary hides.
  const hasLiveStep = isWorking || isAsking;
  const liveStep = hasLiveStep && lastGroup ? findLiveStep(lastGroup, allEvents) : undefined;
  // With the rows "[1 2] | user message" the group stays live just while one of its steps waits.
  // As the very last row it counts even without such a step, for instance between two calls.
  const liveGroup = lastGroup && (liveStep || lastWork === lastRow) ? lastWork : undefined;
  const lastMessage = messages.at(-1);
  // Stands in when no row shows the work itself: neither a live group nor text that is still
  // streaming in.
  const isThinking =
    isWorking && !liveGroup && !(lastMessage && isStreamingDeltaEvent(lastMessage));
  // The check for undefined is needed: a group without a session has an undefined session id too
  // and would match, and the pending messages would then vanish from below the list.
  const isPendingPlaced =
    pendingSessionId !== undefined &&
    rows.some(({ row }) => row.kind === "group" && row.session?.id === pendingSessionId);

  const renderRow = useCallback(
    (keyed: KeyedRow, index: number) => {
      const { row } = keyed;
      // The first row has none above it and so gets no gap.
      const above = rows[index - 1]?.row;
      // Looks up each id that the row stands for, so both the call and its result can carry a
      // model switch note or a secret request.
      const after = getAnchorIds(row).flatMap((id) => {
        const request = requestPlaces.get(id);
        return [
          conversationId && switchAnchors.has(id) && (
            <ModelSwitchMessages
              key={`switch-${id}`}
              conversationId={conversationId}
              anchorEventId={id}
            />
          ),
          request && <SecretRequestCard key={request.toolCallId} request={request} />,
        ].filter(Boolean);
      });
      // Props that concern one row stay neutral for the others: lastIndex is -1, which is no
      // message's place, and allEvents is undefined unless the row shows an answered question. An
      // empty list of notes becomes undefined as well, since a new array would be a changed prop
      // on each render.
      return (
        <ConversationRowView
          row={keyed}
          lastIndex={keyed === lastRow ? messages.length - 1 : -1}
          isLive={isWorking && keyed === liveGroup}
          liveStep={keyed === liveGroup ? liveStep : undefined}
          hasGap={above !== undefined && isSpoken(row) && !isSpoken(above)}
          allEvents={
            row.kind === "single" && isAskUserObservation(row.event) ? allEvents : undefined
          }
          readOnly={readOnly}
          before={
            row.kind === "group" && row.session && row.session.id === pendingSessionId
              ? pendingMessages
              : undefined
          }
          after={after.length > 0 ? after : undefined}
        />
      );
    },
    [
      rows,
      lastRow,
      liveGroup,
      liveStep,
      isWorking,
      messages.length,
      allEvents,
      readOnly,
      switchAnchors,
      requestPlaces,
      conversationId,
      pendingMessages,
      pendingSessionId,
    ],
  );

  // Hooks can't be skipped, so a read-only view passes null instead of the conversation.
  const offers = useMessageOffers(readOnly ? null : conversationId);
  const list = { rows, keys, renderRow };
  // The virtual list needs both the scrolling element and the heights. Until then the whole list
  // is drawn, and its ref goes to the hook that supplies those heights.
  return (
    <RowOpenStateProvider value={openState}>
      <ReadEventsContext value={readOnly ? allEvents : null}>
        <MessageOffersContext value={offers}>
          {scrollParent && heights ? (
            <VirtualRowList
              {...list}
              scrollParent={scrollParent}
              heights={heights}
              opensAtStart={readOnly}
            />
          ) : (
            <WholeRowList {...list} listRef={listRef} />
          )}
        </MessageOffersContext>
      </ReadEventsContext>
      {!isPendingPlaced && pendingMessages}
      {isThinking && <ThinkingRow />}
      {requests
        .filter((request) => !placedRequests.includes(request))
        .map((request) => (
          <SecretRequestCard key={request.toolCallId} request={request} />
        ))}
      {!readOnly && <ConfirmationButtons />}
    </RowOpenStateProvider>
  );
}

/** The conversation's events as rows, and under them whatever waits for an answer. */
export const Messages = memo(function Messages(props: MessagesProps) {
  const { conversationId } = useOptionalConversationId();
  // Null and undefined differ here: null means that the scrolling element is still to come, so
  // nothing is drawn yet, while undefined lets the whole list be drawn.
  if (props.scrollParent === null) return null;
  // The key mounts everything anew when the conversation changes, so state such as which rows are
  // open isn't carried into another one.
  return <ConversationMessages key={conversationId} {...props} conversationId={conversationId} />;
});
