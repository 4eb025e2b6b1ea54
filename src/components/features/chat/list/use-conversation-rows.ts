import { useMemo, useState } from "react";
import { useModelStore } from "#/stores/model-store.ts";
import type { SessionActivityEntry } from "#/stores/session-activity-store.ts";
import type { ConversationEvent, UiEvent } from "#/types/conversation-event.ts";
import { isPlanningFileEditorObservation, isUserMessageEvent } from "#/utils/event-guards.ts";
import { parseServerTimestamp } from "#/utils/format-time-delta.ts";
import { isPlanFilePath } from "#/utils/plan-file.ts";
import { buildActionMap } from "#/components/features/chat/steps/event-texts.ts";
import { readText } from "#/components/features/chat/steps/tool-record.ts";
import {
  type ConversationRow,
  groupConversationRows,
  type Step,
} from "./group-conversation-rows.ts";
import { getRowKey } from "./row-keys.ts";
import { useSessionActivity } from "./use-session-activity.ts";

export type KeyedRow = { key: string; row: ConversationRow };

/** Each turn shows the plan as its last edit left it. */
function findPlanPreviews(events: readonly ConversationEvent[]): ReadonlySet<string> {
  const previews = new Set<string>();
  let last: string | undefined;
  for (const event of events) {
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

const isSameStep = (one: Step, other: Step | undefined): boolean =>
  one.event === other?.event && one.index === other.index && one.action === other.action;

function isSameRow(one: ConversationRow, other: ConversationRow): boolean {
  if (one.kind === "single") return other.kind === "single" && isSameStep(one, other);
  if (one.kind === "thought") return other.kind === "thought" && one.action === other.action;
  return (
    other.kind === "group" &&
    one.session === other.session &&
    one.steps.length === other.steps.length &&
    one.reasoning.length === other.reasoning.length &&
    one.steps.every((step, index) => isSameStep(step, other.steps[index])) &&
    one.reasoning.every((entry, index) => entry.text === other.reasoning[index]?.text)
  );
}

/** Rows in which nothing has changed stay the same objects, so that only the others are drawn anew. */
function createRowKeeper() {
  let kept: ReadonlyMap<string, KeyedRow> = new Map();
  return (rows: readonly ConversationRow[]): KeyedRow[] => {
    const next = new Map<string, KeyedRow>();
    for (const row of rows) {
      const key = getRowKey(row);
      const known = kept.get(key);
      next.set(key, known && isSameRow(row, known.row) ? known : { key, row });
    }
    kept = next;
    return [...next.values()];
  };
}

function isSessionShown(
  { phase, kind, afterEventId, startedAt }: SessionActivityEntry,
  messages: readonly UiEvent[],
  hasOlderEvents: boolean,
): boolean {
  if (phase === "pending" || phase === "connecting" || !hasOlderEvents) return true;
  const [first] = messages;
  if (kind !== "resume" || !first) return false;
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
    conversationId ? entriesByConversation[conversationId] : undefined,
  );
  const switchAnchors: ReadonlySet<string | null> = useMemo(
    () => new Set(switches?.map(({ anchorEventId }) => anchorEventId)),
    [switches],
  );
  const actions = useMemo(() => buildActionMap(allEvents), [allEvents]);
  const planPreviews = useMemo(() => findPlanPreviews(allEvents), [allEvents]);

  const rows = useMemo(() => {
    const shown = sessions.filter((session) => isSessionShown(session, messages, hasOlderEvents));
    return groupConversationRows(messages, { minSize: 1, sessions: shown, actions }).filter(
      (row) =>
        row.kind !== "single" ||
        !isPlanningFileEditorObservation(row.event) ||
        planPreviews.has(row.event.id) ||
        switchAnchors.has(row.event.id),
    );
  }, [messages, sessions, hasOlderEvents, actions, planPreviews, switchAnchors]);
  const [keepRows] = useState(createRowKeeper);
  return { rows: useMemo(() => keepRows(rows), [keepRows, rows]), switchAnchors };
}
