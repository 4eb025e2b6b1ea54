import type {
  DeltaFrame,
  ItemAbortedFrame,
  ItemStartedFrame,
  StreamFrame,
} from "@velquin/agent-server-client";
import type { EventLog } from "./event-log.ts";

type ItemFrame = ItemStartedFrame | DeltaFrame | ItemAbortedFrame;

/** Somebody who follows a conversation. */
type Watcher = {
  /** There are new events in the log. */
  wake(): void;
  /** Something that is not stored. */
  show(frame: StreamFrame): void;
  /** Has to leave: the conversation was deleted, or is closed here. */
  leave(): void;
};

export type EventFeed = EventLog & {
  show(frame: StreamFrame): void;
  /** Brings a newcomer up to date with the answers that are being written. */
  unfinishedItems(): ItemFrame[];
  watch(watcher: Watcher): () => void;
  isWatched(): boolean;
  /** Sends everybody away; they may come back. */
  dismiss(): void;
  /** The same for good: nothing is appended any more. */
  end(): void;
};

type Item = { attempt: number; reasoning: string; text: string };

/** A conversation's events, and those who follow them. */
export function openEventFeed(log: EventLog): EventFeed {
  const watchers = new Set<Watcher>();
  const items = new Map<string, Item>();
  let hasEnded = false;

  const follow = (frame: StreamFrame) => {
    if (frame.type === "item_started") {
      items.set(frame.item_id, { attempt: frame.attempt ?? 1, reasoning: "", text: "" });
    } else if (frame.type === "delta") {
      const item = items.get(frame.item_id);
      if (item) item[frame.kind] += frame.content;
    } else if (frame.type === "item_aborted") {
      items.delete(frame.item_id);
    }
  };

  const dismiss = () => {
    for (const watcher of watchers) watcher.leave();
  };

  return {
    ...log,
    append(event) {
      if (hasEnded) throw new Error("The conversation is closed.");
      const stored = log.append(event);
      items.delete(stored.id);
      for (const watcher of watchers) watcher.wake();
      return stored;
    },
    show(frame) {
      follow(frame);
      for (const watcher of watchers) watcher.show(frame);
    },
    unfinishedItems: () =>
      [...items].flatMap(([item_id, { attempt, ...texts }]) => [
        { type: "item_started", item_id, attempt },
        ...(["reasoning", "text"] as const)
          .filter((kind) => texts[kind])
          .map(
            (kind) => ({ type: "delta", item_id, attempt, kind, content: texts[kind] }) as const,
          ),
      ]),
    watch(watcher) {
      watchers.add(watcher);
      return () => watchers.delete(watcher);
    },
    isWatched: () => watchers.size > 0,
    dismiss,
    end() {
      hasEnded = true;
      dismiss();
    },
  };
}
