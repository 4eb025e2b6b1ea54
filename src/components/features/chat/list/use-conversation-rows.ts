/*
 * Builds the rows of the conversation list and their keys from events, sessions and model
 * switches. Sessions are first cut to those whose place is known, then the row builder joins them
 * with the messages and an index of actions, and superseded plan edits are filtered out last. The
 * helpers made by the create functions remember their previous input, so each mounted hook holds
 * its own set for life. Keys are read from the filtered rows, so both lists match index by index.
 */
import { useMemo, useState } from "react";
import { useModelStore } from "#/stores/model-store.ts";
import type { SessionActivityEntry } from "#/stores/session-activity-store.ts";
import type { ConversationEvent, UiEvent } from "#/types/conversation-event.ts";
import {
  isActionEvent,
  isPlanningFileEditorObservation,
  isUserMessageEvent,
} from "#/utils/conversations/event-guards.ts";
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";
import { countSameItems, createGrowingFilter } from "#/utils/data/growing-list.ts";
import { isPlanFilePath } from "#/utils/conversations/plan-file.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import type { ActionMap } from "../steps/event-texts.ts";
import { readText } from "#/utils/conversations/tool-record.ts";
import type { Action, SingleRow } from "./group-conversation-rows.ts";
import { createRowBuilder, type KeyedRow } from "./build-conversation-rows.ts";
import { useSessionActivity } from "./use-session-activity.ts";

/** Each turn shows the plan as its last edit left it. */
function findPlanPreviews(events: readonly ConversationEvent[]): ReadonlySet<string> {
  const previews = new Set<string>();
  let last: string | undefined;
  for (const event of events) {
    // A user message ends a turn. For edit a, edit b, message, edit c the result is b and c: b is
    // stored at the message, c after the loop.
    if (isUserMessageEvent(event)) {
      if (last) previews.add(last);
      last = undefined;
    } else if (
      isPlanningFileEditorObservation(event) &&
      isPlanFilePath(readText(event.observation.path))
    ) {
      last = event.id;
    }
  }
  return last ? previews.add(last) : previews;
}

type PlanRow = KeyedRow & { row: SingleRow };
const isPlanRow = (keyed: KeyedRow): keyed is PlanRow =>
  keyed.row.kind === "single" && isPlanningFileEditorObservation(keyed.row.event);

/** Gives the same list as long as no row comes or goes. */
function createKeyReader() {
  let keys: readonly string[] = [];
  return (rows: readonly KeyedRow[]): readonly string[] => {
    // Callers can use the list's identity as a sign of change: a row whose content changes under
    // the same key leaves it as it was, while a reordering gives a new list.
    const isSame =
      rows.length === keys.length && rows.every(({ key }, index) => key === keys[index]);
    if (!isSame) keys = rows.map(({ key }) => key);
    return keys;
  };
}

/** Grows in place: each new event adds no more than itself. */
function createActionIndex() {
  const actions = new Map<string, Action>();
  let events: readonly ConversationEvent[] = [];
  return (now: readonly ConversationEvent[]): ActionMap => {
    // Skips the events shared with the previous call, so going from 500 to 501 appended events
    // looks at one.
    for (const event of now.slice(countSameItems(events, now))) {
      if (isActionEvent(event)) actions.set(event.id, event);
    }
    events = now;
    // The same map every time, changed in place. Its identity says nothing about new actions, so
    // whoever memoizes on it must also depend on the events.
    return actions;
  };
}

function isSessionShown(
  { phase, kind, afterEventId, startedAt }: SessionActivityEntry,
  messages: readonly UiEvent[],
  hasOlderEvents: boolean,
): boolean {
  // A start under way is shown in any case, and with the whole history loaded there is nothing it
  // could be missing from.
  if (phase === "pending" || phase === "connecting" || !hasOlderEvents) return true;
  const [first] = messages;
  // Older events are still to be loaded. A first start belongs before them, so it stays hidden
  // until they are there; without messages a resume can't be placed either.
  if (kind !== "resume" || !first) return false;
  // A resume is shown if the event it follows is loaded, or if it began no earlier than the first
  // loaded message.
  return (
    messages.some(({ id }) => id === afterEventId) ||
    startedAt >= parseServerTimestamp(first.timestamp).getTime()
  );
}

export function useConversationRows({
  conversationId,
  messages,
  allEvents,
  hasOlderEvents,
}: {
  conversationId: string | null;
  messages: readonly UiEvent[];
  allEvents: readonly ConversationEvent[];
  hasOlderEvents: boolean;
}) {
  const { sessions } = useSessionActivity(conversationId);
  const switches = useModelStore(({ entriesByConversation }) =>
    getOwn(entriesByConversation, conversationId),
  );
  // Without switches this is an empty set, so the lookups below need no check.
  const switchAnchors: ReadonlySet<string | null> = useMemo(
    () => new Set(switches?.map(({ anchorEventId }) => anchorEventId)),
    [switches],
  );

  const [indexActions] = useState(createActionIndex);
  const [buildRows] = useState(createRowBuilder);
  const [readKeys] = useState(createKeyReader);
  const rows = useMemo(() => {
    const shown = sessions.filter((session) => isSessionShown(session, messages, hasOlderEvents));
    // Actions are indexed from all events, not just from the messages that become rows.
    return buildRows(messages, shown, indexActions(allEvents));
  }, [buildRows, indexActions, messages, allEvents, sessions, hasOlderEvents]);

  const [filterPlans] = useState(() => createGrowingFilter(isPlanningFileEditorObservation));
  const planPreviews = useMemo(
    () => (filterPlans(allEvents).length > 0 ? findPlanPreviews(allEvents) : null),
    [filterPlans, allEvents],
  );
  const shownRows = useMemo(() => {
    if (!planPreviews) return rows;
    // A plan edit that a later one in its turn replaced still keeps its row when a model switch is
    // anchored to it, as the switch would otherwise lose its place.
    return rows.filter(
      (row) =>
        !isPlanRow(row) ||
        planPreviews.has(row.row.event.id) ||
        switchAnchors.has(row.row.event.id),
    );
  }, [rows, planPreviews, switchAnchors]);
  return { rows: shownRows, keys: readKeys(shownRows), switchAnchors };
}
