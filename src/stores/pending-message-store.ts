import { create } from "zustand";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { isTaskConversationId } from "#/utils/conversations/conversation-local-storage.ts";
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";
import { isSameConversation } from "./conversation-aliases.ts";
import { useEventStore } from "./event-store.ts";

const PENDING_MESSAGE_TIMEOUT_MS = 150_000;

/** A message that the server has not shown to have yet. */
export type PendingMessage = {
  readonly id: string;
  /** That of the start task while the conversation is being started. */
  readonly conversationId: string;
  /** What the user typed. */
  readonly text: string;
  /** What is sent: the text, and a list of the files that go with it. */
  readonly content: string;
  readonly status: "sending" | "error";
  readonly errorMessage?: string;
  readonly imageUrls: readonly string[];
  readonly fileUrls: readonly string[];
  readonly timestamp: string;
  /** Of the composer's draft that the message was made of. */
  readonly draftRevision?: string | null;
  /** Only a later event can be its echo. By the server's clock. */
  readonly afterTimestamp?: number;
  readonly isStartTaskMessage?: boolean;
};

type NewMessage = Pick<PendingMessage, "conversationId" | "text" | "draftRevision"> &
  Partial<Pick<PendingMessage, "content" | "imageUrls" | "fileUrls" | "timestamp">>;

type PendingMessageState = {
  /** In the order in which they were sent. */
  pendingMessages: readonly PendingMessage[];
  /** An event that comes twice, with the history and live, confirms one message. */
  confirmedEventIds: ReadonlySet<string>;
};

type PendingMessageActions = {
  /** Gives the new message's id. */
  enqueuePendingMessage: (message: NewMessage) => string;
  markPendingMessageError: (id: string, errorMessage: string) => void;
  /** For when the user sends it once more. */
  markPendingMessageSending: (id: string) => void;
  removePendingMessage: (id: string) => void;
  /** For a message whose files had to wait for the conversation: its echo names them, too. */
  setSentContent: (
    conversationId: string,
    sent: Pick<PendingMessage, "text" | "content" | "fileUrls">,
  ) => void;
  /** Removes and gives the message that the event shows to have arrived. */
  consumeMatchingPendingMessage: (
    conversationId: string,
    text: string,
    event: Pick<ConversationEvent, "id" | "timestamp">,
  ) => PendingMessage | null;
  removeStartTaskMessages: (conversationId: string) => void;
  clearPendingMessages: () => void;
  /** For when a start task has become a conversation. */
  reassignPendingMessages: (fromConversationId: string, toConversationId: string) => void;
};

/** Not a number for an event without a time, as old histories have them. */
const getTime = ({ timestamp }: Pick<ConversationEvent, "timestamp">) =>
  parseServerTimestamp(timestamp || "").getTime();

/**
 * Echoes of one text may come in any order. The message that fewer of them can belong to goes first,
 * else the last echo finds only one that is too young for it.
 */
const compareChances = (one: PendingMessage, other: PendingMessage) =>
  (other.afterTimestamp ?? 0) - (one.afterTimestamp ?? 0);

const hasId = (id: string) => (message: PendingMessage) => message.id === id;

/** By the server's clock; nothing for a conversation that isn't open. */
export function getLatestEventTimestamp(conversationId: string): number | undefined {
  const { events, loadedConversationId } = useEventStore.getState();
  if (!loadedConversationId || !isSameConversation(loadedConversationId, conversationId)) {
    return undefined;
  }
  const latest = events.findLast((event) => Number.isFinite(getTime(event)));
  return latest && getTime(latest);
}

const createPendingMessageId = () =>
  `pending-${Date.now()}-${Math.random().toString(36).slice(2, 10).padEnd(8, "0")}`;

/** Tests don't wait for the time-out. */
export const createPendingMessageStore = (
  schedule: (task: () => void, delayMs: number) => unknown = setTimeout,
) =>
  create<PendingMessageState & PendingMessageActions>()((set, get) => {
    /** Whatever happens to the message meanwhile puts another object in its place. */
    function armPendingMessageTimeout(message: PendingMessage): void {
      schedule(() => {
        if (message.status !== "sending" || !get().pendingMessages.includes(message)) return;
        get().markPendingMessageError(message.id, "Send timed out");
      }, PENDING_MESSAGE_TIMEOUT_MS);
    }

    /** Gives the changed messages as they are now. */
    function change(
      isMeant: (message: PendingMessage) => boolean,
      getChanges: (message: PendingMessage) => Partial<PendingMessage>,
    ): PendingMessage[] {
      const changed = new Map(
        get()
          .pendingMessages.filter(isMeant)
          .map((message) => [message, { ...message, ...getChanges(message) }]),
      );
      if (changed.size > 0) {
        set(({ pendingMessages }) => ({
          pendingMessages: pendingMessages.map((message) => changed.get(message) ?? message),
        }));
      }
      return [...changed.values()];
    }

    const remove = (isMeant: (message: PendingMessage) => boolean) =>
      set((state) => {
        const pendingMessages = state.pendingMessages.filter((message) => !isMeant(message));
        return pendingMessages.length < state.pendingMessages.length ? { pendingMessages } : state;
      });

    return {
      pendingMessages: [],
      confirmedEventIds: new Set(),

      enqueuePendingMessage: (sent) => {
        const { conversationId, text } = sent;
        const message: PendingMessage = {
          id: createPendingMessageId(),
          conversationId,
          text,
          content: sent.content ?? text,
          status: "sending",
          imageUrls: sent.imageUrls ?? [],
          fileUrls: sent.fileUrls ?? [],
          timestamp: sent.timestamp ?? new Date().toISOString(),
          draftRevision: sent.draftRevision,
          afterTimestamp: getLatestEventTimestamp(conversationId),
          isStartTaskMessage: isTaskConversationId(conversationId),
        };
        set(({ pendingMessages }) => ({ pendingMessages: [...pendingMessages, message] }));
        // Nobody knows how long a start takes.
        if (!message.isStartTaskMessage) armPendingMessageTimeout(message);
        return message.id;
      },

      markPendingMessageError: (id, errorMessage) => {
        change(hasId(id), () => ({ status: "error", errorMessage }));
      },

      markPendingMessageSending: (id) =>
        change(hasId(id), ({ conversationId }) => ({
          status: "sending",
          errorMessage: undefined,
          afterTimestamp: getLatestEventTimestamp(conversationId),
          isStartTaskMessage: false,
        })).forEach(armPendingMessageTimeout),

      removePendingMessage: (id) => remove(hasId(id)),

      setSentContent: (conversationId, { text, content, fileUrls }) => {
        change(
          (message) =>
            message.conversationId === conversationId && message.content.trim() === text.trim(),
          () => ({ content, fileUrls }),
        );
      },

      consumeMatchingPendingMessage: (conversationId, text, event) => {
        const { pendingMessages, confirmedEventIds } = get();
        const key = `${conversationId}:${event.id}`;
        if (pendingMessages.length === 0 || confirmedEventIds.has(key)) return null;
        const eventTime = getTime(event);
        const matches = pendingMessages.filter(
          ({ content, afterTimestamp, ...message }) =>
            isSameConversation(conversationId, message.conversationId) &&
            (afterTimestamp === undefined || afterTimestamp < eventTime) &&
            content.trim() === text.trim(),
        );
        // A late echo also shows that what was taken for a failure was none.
        const sending = matches.filter(({ status }) => status === "sending");
        const [confirmed] = (sending.length > 0 ? sending : matches).sort(compareChances);
        if (!confirmed) return null;
        set({
          pendingMessages: pendingMessages.filter((message) => message !== confirmed),
          confirmedEventIds: new Set(confirmedEventIds).add(key),
        });
        return confirmed;
      },

      removeStartTaskMessages: (conversationId) =>
        remove(
          (message) =>
            message.isStartTaskMessage === true &&
            isSameConversation(conversationId, message.conversationId),
        ),

      clearPendingMessages: () => set({ pendingMessages: [], confirmedEventIds: new Set() }),

      reassignPendingMessages: (fromConversationId, conversationId) =>
        change(
          (message) => message.conversationId === fromConversationId,
          () => ({ conversationId }),
        ).forEach(armPendingMessageTimeout),
    };
  });

/** What the user sent, until the server's echo takes its place in the conversation. */
export const usePendingMessageStore = createPendingMessageStore();
