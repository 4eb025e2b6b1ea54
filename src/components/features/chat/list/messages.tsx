import { memo, type ReactNode, type Ref, useCallback, useEffect, useMemo } from "react";
import { useTranslation } from "react-i18next";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { useAgentState } from "#/hooks/use-agent-state.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { usePlanningAgentState } from "#/hooks/use-planning-agent-state.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { AgentState } from "#/types/agent-state.ts";
import type { ConversationEvent, UiEvent } from "#/types/conversation-event.ts";
import { type AskUserClosure, mapAskUserAnswers } from "#/utils/ask-user-answers.ts";
import { isAskUserObservation } from "#/utils/chat-visibility.ts";
import {
  isACPToolCallEvent,
  isActionEvent,
  isAgentErrorEvent,
  isMessageEvent,
  isStreamingDeltaEvent,
} from "#/utils/event-guards.ts";
import { ModelSwitchMessages } from "#/components/features/chat/messages/model-switch-messages.tsx";
import { useExpansionStore } from "#/components/features/chat/steps/expansion.ts";
import { ConfirmationButtons } from "./confirmation-buttons.tsx";
import { ConversationRowView } from "./conversation-row-view.tsx";
import type { ConversationRow, GroupRow, Step } from "./group-conversation-rows.ts";
import { RowList, type RowListHandle } from "./row-list.tsx";
import { RowOpenStateProvider, useNewRowOpenState } from "./row-open-state.ts";
import { SecretRequestCards } from "./secret-request-card.tsx";
import { type KeyedRow, useConversationRows } from "./use-conversation-rows.ts";

export type MessagesHandle = RowListHandle;

const NO_ANSWERS: ReadonlyMap<string, AskUserClosure> = new Map();

/** The step of the group that waits for its result. */
function findLiveStep({ steps }: GroupRow, events: readonly ConversationEvent[]): Step | undefined {
  return steps.find(({ event }) => {
    if (isACPToolCallEvent(event)) {
      return event.status === "pending" || event.status === "in_progress";
    }
    return (
      isActionEvent(event) &&
      !events.some((other) => isAgentErrorEvent(other) && other.tool_call_id === event.tool_call_id)
    );
  });
}

const isMessageRow = (row: ConversationRow): boolean =>
  row.kind === "thought" ||
  (row.kind === "single" && (isMessageEvent(row.event) || isStreamingDeltaEvent(row.event)));

function useIsAgentWorking(): boolean {
  const { curAgentState } = useAgentState();
  const { isPlanningAgentRunning } = usePlanningAgentState();
  return curAgentState === AgentState.RUNNING || isPlanningAgentRunning;
}

function ThinkingRow() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div role="status" className="text-muted flex items-center gap-1.5 py-0.5 text-sm">
      <LoadingSpinner
        size="small"
        className="size-3.5"
        outerClassName="size-3.5 motion-reduce:animate-none"
      />
      {t(I18nKey.ACTION_MESSAGE$THINK)}
    </div>
  );
}

/** The conversation's events as rows, and under them whatever waits for an answer. */
export const Messages = memo(function Messages({
  messages,
  allEvents,
  hasOlderEvents = false,
  pendingMessages,
  pendingSessionId,
  readOnly = false,
  scrollParent = null,
  ref,
}: {
  messages: readonly UiEvent[];
  allEvents: readonly ConversationEvent[];
  hasOlderEvents?: boolean;
  /** What the user has sent and the server hasn't confirmed. */
  pendingMessages?: ReactNode;
  /** The start for which those messages wait. */
  pendingSessionId?: string;
  readOnly?: boolean;
  /** Without it every row is drawn, however many there are. */
  scrollParent?: HTMLElement | null;
  ref?: Ref<MessagesHandle>;
}) {
  const { conversationId } = useOptionalConversationId();
  const { rows, switchAnchors } = useConversationRows({
    conversationId,
    messages,
    allEvents,
    hasOlderEvents,
  });
  const openState = useNewRowOpenState();
  const isWorking = useIsAgentWorking();

  const hasQuestions = messages.some(isAskUserObservation);
  const answers = useMemo(
    () => (hasQuestions ? mapAskUserAnswers(allEvents) : NO_ANSWERS),
    [hasQuestions, allEvents],
  );

  useEffect(() => {
    useExpansionStore.getState().prune(new Set(rows.map(({ key }) => key)));
  }, [rows]);

  const lastRow = rows.at(-1);
  const lastGroup = lastRow?.row.kind === "group" ? lastRow.row : undefined;
  const liveStep = isWorking && lastGroup ? findLiveStep(lastGroup, allEvents) : undefined;
  const lastMessage = messages.at(-1);
  const isThinking =
    isWorking && !lastGroup && !(lastMessage && isStreamingDeltaEvent(lastMessage));
  const isPendingPlaced = rows.some(
    ({ row }) => row.kind === "group" && row.session && row.session.id === pendingSessionId,
  );

  const renderRow = useCallback(
    (keyed: KeyedRow, index: number) => {
      const { row } = keyed;
      const isLive = isWorking && keyed === lastRow && row.kind === "group";
      const above = rows[index - 1]?.row;
      const events =
        row.kind === "thought"
          ? [row.action]
          : row.kind === "single"
            ? [row.event]
            : row.steps.map(({ event }) => event);
      const switched = conversationId && events.filter(({ id }) => switchAnchors.has(id));
      return (
        <ConversationRowView
          row={keyed}
          lastIndex={keyed === lastRow ? messages.length - 1 : -1}
          isLive={isLive}
          liveStep={isLive ? liveStep : undefined}
          hasGap={above !== undefined && isMessageRow(row) !== isMessageRow(above)}
          closure={row.kind === "single" ? answers.get(row.event.id) : undefined}
          readOnly={readOnly}
          before={
            row.kind === "group" && row.session && row.session.id === pendingSessionId
              ? pendingMessages
              : undefined
          }
          after={
            switched && switched.length > 0
              ? switched.map(({ id }) => (
                  <ModelSwitchMessages
                    key={id}
                    conversationId={conversationId}
                    anchorEventId={id}
                  />
                ))
              : undefined
          }
        />
      );
    },
    [
      rows,
      lastRow,
      liveStep,
      isWorking,
      messages.length,
      answers,
      readOnly,
      switchAnchors,
      conversationId,
      pendingMessages,
      pendingSessionId,
    ],
  );

  return (
    <RowOpenStateProvider value={openState}>
      <RowList ref={ref} rows={rows} renderRow={renderRow} scrollParent={scrollParent} />
      {!isPendingPlaced && pendingMessages}
      {isThinking && <ThinkingRow />}
      {conversationId && !readOnly && <SecretRequestCards conversationId={conversationId} />}
      {!readOnly && <ConfirmationButtons />}
    </RowOpenStateProvider>
  );
});
