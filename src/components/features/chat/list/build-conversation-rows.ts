/*
 * Turns a conversation's events and sessions into keyed rows, and keeps as much as it can of the
 * previous result. A builder remembers its last events, placed sessions and rows. On the next call
 * it finds how many rows lie before the first change, groups the events again from there, and puts
 * an old row object in place of a new one that equals it. Unchanged objects let whatever renders
 * the rows tell by identity that there is nothing to do.
 */
import type { SessionActivityEntry } from "#/stores/session-activity-store.ts";
import type { UiEvent } from "#/types/conversation-event.ts";
import { countSameItems } from "#/utils/data/growing-list.ts";
import type { ActionMap } from "../steps/event-texts.ts";
import {
  type ConversationRow,
  findSessionIndex,
  groupConversationRows,
  type Step,
} from "./group-conversation-rows.ts";
import { getRowKey } from "./row-keys.ts";

export type KeyedRow = { key: string; row: ConversationRow };

/**
 * Compares events by identity, so a changed event has to be a new object: one altered in place
 * would go unnoticed.
 */
const isSameStep = (one: Step, other: Step | undefined): boolean =>
  one.event === other?.event && one.index === other.index && one.action === other.action;

function isSameRow(one: ConversationRow, other: ConversationRow): boolean {
  if (one.kind === "single") return other.kind === "single" && isSameStep(one, other);
  if (one.kind === "thought") {
    return other.kind === "thought" && one.action === other.action && one.index === other.index;
  }
  // The lengths are compared first, because `every` walks through the items of `one` alone and
  // would miss additional ones in `other`.
  return (
    other.kind === "group" &&
    one.session === other.session &&
    one.startIndex === other.startIndex &&
    one.steps.length === other.steps.length &&
    one.reasoning.length === other.reasoning.length &&
    one.steps.every((step, index) => isSameStep(step, other.steps[index])) &&
    one.reasoning.every(({ text, index }, place) => {
      const known = other.reasoning[place];
      return text === known?.text && index === known.index;
    })
  );
}

const getStart = (row: ConversationRow): number =>
  row.kind === "group" ? row.startIndex : row.index;

/**
 * A group ends with its last step or its last thought, whichever comes later: with a start of 4,
 * steps up to 7 and a thought at 9, it ends at 9. This relies on both lists being in the order of
 * their indexes.
 */
const getEnd = (row: ConversationRow): number =>
  row.kind === "group"
    ? Math.max(row.startIndex, row.steps.at(-1)?.index ?? 0, row.reasoning.at(-1)?.index ?? 0)
    : row.index;

type PlacedSession = { session: SessionActivityEntry; at: number };

/**
 * The same session can move to another index when events are added or removed, so its place is
 * compared as well.
 */
const isSamePlace = (one: PlacedSession, other: PlacedSession | undefined): boolean =>
  one.session === other?.session && one.at === other.at;

/**
 * Makes the rows of a conversation anew each time that it changes. It may have tens of thousands of
 * events, and a streamed answer changes the last one with every frame: so the rows before the first
 * change are taken over, and others in which nothing has changed stay the same objects.
 */
export function createRowBuilder() {
  // These three belong together: they must come from the same call, or the indexes in the rows
  // would point into other events.
  let events: readonly UiEvent[] = [];
  let sessions: readonly PlacedSession[] = [];
  let rows: readonly KeyedRow[] = [];

  /** The last one may still grow, and so may one that holds the thoughts behind the next. */
  function countFinishedRows(sameEvents: number): number {
    // `rows[count]` is the first row to be made again. Take rows over events 0, 1–4, 5 and 6–9: if
    // the first 9 events are the same, row 6–9 starts before the change and three rows are kept.
    // If just 6 are, that row starts too late, so grouping begins at 5 and two are kept.
    let count = Math.max(0, rows.length - 1);
    while (count > 0) {
      const row = rows[count]?.row;
      const above = rows[count - 1]?.row;
      if (row && above && getStart(row) < sameEvents && getEnd(above) < getStart(row)) break;
      count--;
    }
    return count;
  }

  return (
    nextEvents: readonly UiEvent[],
    nextSessions: readonly SessionActivityEntry[],
    actions: ActionMap,
  ): readonly KeyedRow[] => {
    const placed = nextSessions.map((session) => ({
      session,
      at: findSessionIndex(session, nextEvents),
    }));
    const hasSameSessions =
      placed.length === sessions.length &&
      placed.every((session, index) => isSamePlace(session, sessions[index]));
    // A change in the sessions can regroup events anywhere, so then no row is taken over.
    const count = hasSameSessions ? countFinishedRows(countSameItems(events, nextEvents)) : 0;
    const first = count > 0 ? rows[count]?.row : undefined;
    const next = rows.slice(0, count);
    // Old rows behind the kept ones, by key. Some of them may come out of the grouping unchanged.
    const others = new Map(rows.slice(count).map((row) => [row.key, row]));
    const added = groupConversationRows(nextEvents, {
      minSize: 1,
      sessions: nextSessions,
      actions,
      from: first ? getStart(first) : 0,
      known: next.map(({ row }) => row),
    });
    for (const row of added) {
      const key = getRowKey(row);
      const known = others.get(key);
      // Reuses the whole keyed object, not just its row, so that comparing the entries by identity
      // works too.
      next.push(known && isSameRow(row, known.row) ? known : { key, row });
    }
    // Stored only after the grouping is done: if that throws, the previous state is still whole.
    events = nextEvents;
    sessions = placed;
    rows = next;
    return rows;
  };
}
