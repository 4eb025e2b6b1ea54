/*
 * Draws one row of the conversation according to its kind: a thought, a foldable group of steps, a
 * question to the user or a step by itself. Contexts carry the row key, the event id and the open
 * state down to the message components, so these need no props for them. A group that has a
 * session keeps its open state in two places, which are read together and written together. The
 * row is memoized, so its props decide when it is drawn again.
 */
import { memo, type ReactNode, useMemo } from "react";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { useSessionActivityStore } from "#/stores/session-activity-store.ts";
import type { ConversationEvent, UiEvent } from "#/types/conversation-event.ts";
import { mapAskUserAnswers } from "#/utils/conversations/ask-user-answers.ts";
import { cn } from "#/utils/cn.ts";
import { isActionEvent } from "#/utils/conversations/event-guards.ts";
import { readText } from "#/utils/conversations/tool-record.ts";
import { ActionThoughtMessage } from "../messages/action-thought-message.tsx";
import { CollapsibleThinking } from "../messages/collapsible-thinking.tsx";
import { EventRowOpenContext } from "../messages/event-row-open-context.ts";
import { ThinkingContent } from "../messages/thinking-content.tsx";
import { ExpansionScopeContext, ExpansionSubScopeContext } from "../steps/expansion.ts";
import { WaitingTask } from "../steps/task-conversation.tsx";
import type { KeyedRow } from "./build-conversation-rows.ts";
import { AskUserCard } from "./ask-user-card.tsx";
import { getSingleStep } from "./event-categories.ts";
import { EventGroup } from "./event-group.tsx";
import { EventMessage } from "./event-message.tsx";
import { type Action, getGroupParts, type GroupRow, type Step } from "./group-conversation-rows.ts";
import { useGroupOpenState, useStepOpenState } from "./row-open-state.ts";
import { RowBoundary } from "./row-boundary.tsx";
import { getEventKey, getGroupKeys } from "./row-keys.ts";
import { SessionActivityDetails } from "./session-activity-details.tsx";
import { useSessionActivity } from "./use-session-activity.ts";

/**
 * Looks up the open state by the key of the event and hands it down through context, together with
 * the event id as a scope inside that of the row.
 */
function StepView({
  step: { event, action },
  isLastMessage,
  detailsOnly = false,
}: {
  step: Step;
  isLastMessage: boolean;
  /** The title of the step stands above it already. */
  detailsOnly?: boolean;
}) {
  const { isOpen, setOpen } = useStepOpenState(getEventKey(event));
  // Without the memo each render would make a new object, and everything that reads the context
  // would be drawn again.
  const rowOpen = useMemo(
    () => ({ open: isOpen, detailsOnly, setOpen }),
    [isOpen, detailsOnly, setOpen],
  );
  return (
    <EventRowOpenContext value={rowOpen}>
      <ExpansionSubScopeContext value={event.id}>
        <EventMessage event={event} action={action} isLastMessage={isLastMessage} />
      </ExpansionSubScopeContext>
    </EventRowOpenContext>
  );
}

function QuestionView({
  event,
  action,
  allEvents,
  readOnly,
}: {
  event: UiEvent;
  action: Action;
  allEvents: readonly ConversationEvent[];
  readOnly: boolean;
}) {
  // Works out the answers for all events and then picks the one for this event. The memo holds as
  // long as the same array is passed in, so the events must not be changed in place.
  const closures = useMemo(() => mapAskUserAnswers(allEvents), [allEvents]);
  return (
    <AskUserCard
      askId={action.id}
      action={action.action}
      planner={event.isFromPlanningAgent === true}
      closure={closures.get(event.id)}
      readOnly={readOnly}
    />
  );
}

/**
 * Calls its hooks before it looks at the session, because a row may gain one later and the order
 * of hooks must not change with it.
 */
function useIsGroupOpen(row: GroupRow) {
  const { conversationId } = useOptionalConversationId();
  const { key } = useSessionActivity(conversationId);
  const own = useGroupOpenState(
    getGroupKeys(row),
    row.steps.map(({ event }) => getEventKey(event)),
  );
  const { session } = row;
  if (!session) return own;
  // Either state is enough to open the group. Closing must therefore write both: with
  // `session.open` false and the own state true, clearing the session alone would leave the group
  // open.
  return {
    isOpen: session.open || own.isOpen,
    setOpen(isOpen: boolean) {
      useSessionActivityStore.getState().setOpen(key, session.id, isOpen);
      own.setOpen(isOpen);
    },
  };
}

function GroupView({
  row,
  isLive,
  liveStep,
  lastIndex,
}: {
  row: GroupRow;
  isLive: boolean;
  liveStep?: Step;
  lastIndex: number;
}) {
  const { isOpen, setOpen } = useIsGroupOpen(row);
  const { steps, reasoning, session } = row;
  // A single step with nothing beside it. The line of the group then already bears the title of
  // that step, so only its details are drawn below.
  const isAlone = steps.length === 1 && reasoning.length === 0 && !session;
  // Reasoning is all there is here. Opening the group has already unfolded it, so the text is
  // shown without a second fold.
  const isBareThought = steps.length === 0 && !session;

  // Tells steps from reasoning by the `event` field. `getSingleStep` returns the very object it
  // was given, so the comparison by identity works only while `getGroupParts` passes the step
  // objects on uncopied. A lone thought is no single step and keeps its title.
  function renderPart(part: ReturnType<typeof getGroupParts>[number]): ReactNode {
    if ("event" in part) {
      return (
        <StepView
          step={part}
          isLastMessage={part.index === lastIndex}
          detailsOnly={isAlone && getSingleStep(steps) === part}
        />
      );
    }
    if (isBareThought) return <ThinkingContent content={part.text} />;
    return <CollapsibleThinking content={part.text} expansionId={`reasoning-${part.id}`} />;
  }

  // Steps that are no actions, or have no readable `task_id`, become an empty array, which
  // `flatMap` drops. The tasks are drawn outside the group and so stay visible while it is folded.
  const runningTasks = isLive
    ? steps.flatMap(({ event }) => (isActionEvent(event) && readText(event.action.task_id)) || [])
    : [];

  return (
    <>
      <EventGroup
        row={row}
        isLive={isLive}
        liveStep={liveStep}
        isOpen={isOpen}
        onOpenChange={setOpen}
      >
        {session && <SessionActivityDetails session={session} nested={steps.length > 0} />}
        {getGroupParts(row).map((part) => (
          <div key={"event" in part ? getEventKey(part.event) : `reasoning-${part.id}`}>
            {renderPart(part)}
          </div>
        ))}
      </EventGroup>
      {runningTasks.map((id) => (
        <WaitingTask key={id} id={id} />
      ))}
    </>
  );
}

type RowViewProps = {
  row: KeyedRow;
  /** Where the last message stands among those that were grouped. */
  lastIndex: number;
  /**
   * Matters to groups alone, as does `liveStep`; the other kinds of row ignore both.
   */
  isLive: boolean;
  liveStep?: Step;
  /** Sets a message apart from the steps above it. */
  hasGap: boolean;
  /** For a question alone, which looks there for its answer. */
  allEvents?: readonly ConversationEvent[];
  /**
   * Reaches only the card of a question.
   */
  readOnly: boolean;
  /**
   * Drawn inside the scope of the row but outside its boundary, like `after`.
   */
  before?: ReactNode;
  after?: ReactNode;
};

/** One row of the conversation. Drawn anew only when something in it has changed. */
export const ConversationRowView = memo(function ConversationRowView({
  row: { key, row },
  lastIndex,
  isLive,
  liveStep,
  hasGap,
  allEvents,
  readOnly,
  before,
  after,
}: RowViewProps) {
  // The first two kinds return early, which leaves a row with an event of its own for the rest.
  function renderContent(): ReactNode {
    if (row.kind === "thought") {
      return (
        <ActionThoughtMessage
          event={row.action}
          isFromPlanningAgent={row.action.isFromPlanningAgent}
        />
      );
    }
    if (row.kind === "group") {
      return <GroupView row={row} isLive={isLive} liveStep={liveStep} lastIndex={lastIndex} />;
    }
    const { event, action, index } = row;
    // Both are needed for a question card; without an action the row is drawn as a plain step.
    // Since a new array counts as a changed prop, passing `allEvents` to other rows would draw
    // them again with each event.
    if (allEvents && action) {
      return (
        <QuestionView event={event} action={action} allEvents={allEvents} readOnly={readOnly} />
      );
    }
    return <StepView step={row} isLastMessage={index === lastIndex} />;
  }
  // `empty:hidden` takes away the padding of a row that draws nothing, so it leaves no hole in the
  // list.
  return (
    <ExpansionScopeContext value={key}>
      <div className={cn("flex flex-col gap-2 pb-2 empty:hidden", hasGap && "pt-2")}>
        {/* It keeps its distance by itself, as it does where no row follows. */}
        {before && <div className="-mb-2">{before}</div>}
        <RowBoundary row={row}>{renderContent()}</RowBoundary>
        {after}
      </div>
    </ExpansionScopeContext>
  );
});
