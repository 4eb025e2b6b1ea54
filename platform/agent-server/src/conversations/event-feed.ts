import type {
  DeltaFrame,
  ErrorFrame,
  ItemAbortedFrame,
  ItemStartedFrame,
  StreamFrame,
} from "@velquin/agent-server-client";
import { mapTexts } from "../../../server-kit/src/json/map-texts.ts";
import type { SecretMask, SecretStream } from "../../../server-kit/src/secrets/secret-mask.ts";
import type { NewEvent } from "../agent/agent-session.ts";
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
  /** Brings a newcomer up to date with the answers that are being written, and what holds them up. */
  unfinishedItems(): (ItemFrame | ErrorFrame)[];
  watch(watcher: Watcher): () => void;
  isWatched(): boolean;
  /** Sends everybody away; they may come back. */
  dismiss(): void;
  /** The same for good: nothing is appended any more. */
  end(): void;
};

type Kind = "reasoning" | "text";
/** An answer that is being written: what was shown of it, and what still comes through. */
type Item = { attempt: number } & Record<Kind, { shown: string; masked: SecretStream }>;

/**
 * A conversation's events, and those who follow them. Whatever goes in here leaves its secrets
 * behind, but for the user's own words.
 */
export function openEventFeed(log: EventLog, mask: () => SecretMask): EventFeed {
  const watchers = new Set<Watcher>();
  const items = new Map<string, Item>();
  let hindrance: ErrorFrame | null = null;
  let hasEnded = false;

  /** Gives the frame as it may be shown. */
  const follow = (frame: StreamFrame): StreamFrame => {
    if (frame.type !== "transient") hindrance = frame.type === "error" ? frame : null;
    if (frame.type === "item_started") {
      const newText = () => ({ shown: "", masked: mask().stream() });
      const { attempt = 1, item_id } = frame;
      items.set(item_id, { attempt, reasoning: newText(), text: newText() });
    } else if (frame.type === "delta") {
      const written = items.get(frame.item_id)?.[frame.kind];
      const content = written?.masked.write(frame.content) ?? "";
      if (written) written.shown += content;
      return { ...frame, content };
    } else if (frame.type === "item_aborted") {
      items.delete(frame.item_id);
    }
    return frame;
  };

  const dismiss = () => {
    for (const watcher of watchers) watcher.leave();
  };

  return {
    ...log,
    append(event) {
      if (hasEnded) throw new Error("The conversation is closed.");
      const stored = log.append(hideSecrets(event, mask));
      items.delete(stored.id);
      hindrance = null;
      for (const watcher of watchers) watcher.wake();
      return stored;
    },
    show(frame) {
      const shown = follow(frame);
      if (shown.type === "delta" && !shown.content) return;
      for (const watcher of watchers) watcher.show(shown);
    },
    unfinishedItems: () => [
      ...[...items].flatMap(([item_id, { attempt, ...texts }]): ItemFrame[] => [
        { type: "item_started", item_id, attempt },
        ...(["reasoning", "text"] as const)
          .map(
            (kind) =>
              ({ type: "delta", item_id, attempt, kind, content: texts[kind].shown }) as const,
          )
          .filter(({ content }) => content),
      ]),
      ...(hindrance ? [hindrance] : []),
    ],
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

/** What the page and this server recognise an event by, whatever secrets somebody may have saved. */
const FORM = /^(id|kind|type|role|source|timestamp|name|\w+_(id|type|name))$/;

/**
 * The page finds the user's own words by their text. Updates of the state hold nothing else that is
 * not from a fixed set.
 */
function hideSecrets(event: NewEvent, mask: () => SecretMask): NewEvent {
  if (event.source === "user" || event.kind === "ConversationStateUpdateEvent") return event;
  const { hide } = mask();
  return mapTexts(event, (text, field) => (FORM.test(field) ? text : hide(text)));
}
