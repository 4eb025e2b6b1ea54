import { create } from "zustand";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { isSameConversation } from "./conversation-aliases.ts";
import { isStartId } from "./conversation-launch-store.ts";
import { useConversationStore } from "./conversation-store.ts";
import { useEventStore } from "./event-store.ts";
import { findEchoed, getEventTime, type PendingMessage } from "./pending-message.ts";

const PENDING_MESSAGE_TIMEOUT_MS = 150_000;

type SentContent = Pick<PendingMessage, "content" | "imageUrls" | "fileUrls">;

type NewMessage = Pick<PendingMessage, "conversationId" | "text"> &
  Partial<
    SentContent &
      Pick<
        PendingMessage,
        "images" | "files" | "imagesMarkedUploadAsFile" | "mode" | "timestamp" | "draftRevision"
      >
  > & {
    /** Absent for a message that the caller hands over itself. */
    status?: "waiting";
  };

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
  /** For when it is handed over, the first time with what the server gets, or once more. */
  markPendingMessageSending: (id: string, content?: SentContent) => void;
  /** Gives it back to the composer of its conversation: the user wants it, or it can't be sent. */
  returnPendingMessage: (id: string, errorMessage?: string) => void;
  removePendingMessage: (id: string) => void;
  /** Removes and gives the message that the event shows to have arrived. */
  consumeMatchingPendingMessage: (
    conversationId: string,
    text: string,
    event: Pick<ConversationEvent, "id" | "timestamp">,
  ) => PendingMessage | null;
  removeStartTaskMessages: (conversationId: string) => void;
  clearPendingMessages: () => void;
  /** For when a start has become a conversation. */
  reassignPendingMessages: (fromConversationId: string, toConversationId: string) => void;
};

const hasId = (id: string) => (message: PendingMessage) => message.id === id;

/** By the server's clock; nothing for a conversation that isn't open. */
export function getLatestEventTimestamp(conversationId: string): number | undefined {
  const { events, loadedConversationId } = useEventStore.getState();
  if (!loadedConversationId || !isSameConversation(loadedConversationId, conversationId)) {
    return undefined;
  }
  const latest = events.findLast((event) => Number.isFinite(getEventTime(event)));
  return latest && getEventTime(latest);
}

const createPendingMessageId = () =>
  `pending-${Date.now()}-${Math.random().toString(36).slice(2, 10).padEnd(8, "0")}`;

function createPendingMessage(message: NewMessage): PendingMessage {
  const { conversationId, text } = message;
  const { backend, orgId } = getActiveBackend();
  return {
    // Now, since the user may look at the other agent before the message is on its way.
    mode: useConversationStore.getState().conversationMode,
    images: [],
    files: [],
    imagesMarkedUploadAsFile: [],
    content: text,
    imageUrls: [],
    fileUrls: [],
    timestamp: new Date().toISOString(),
    status: "sending",
    ...message,
    id: createPendingMessageId(),
    backendId: backend.id,
    orgId,
    afterTimestamp: getLatestEventTimestamp(conversationId),
    isStartTaskMessage: isStartId(conversationId),
  };
}

/** Tests don't wait for the time-out. */
export const createPendingMessageStore = (
  schedule: (task: () => void, delayMs: number) => unknown = setTimeout,
) =>
  create<PendingMessageState & PendingMessageActions>()((set, get) => {
    /** Whatever happens to the message meanwhile puts another object in its place. */
    function armPendingMessageTimeout(message: PendingMessage): void {
      // Nobody knows how long a start takes.
      if (message.status !== "sending" || isStartId(message.conversationId)) return;
      schedule(() => {
        if (!get().pendingMessages.includes(message)) return;
        get().markPendingMessageError(message.id, "Send timed out");
      }, PENDING_MESSAGE_TIMEOUT_MS);
    }

    function change(
      isMeant: (message: PendingMessage) => boolean,
      apply: (message: PendingMessage) => PendingMessage,
    ): void {
      const changed = new Map(
        get()
          .pendingMessages.filter(isMeant)
          .map((message) => [message, apply(message)]),
      );
      if (changed.size === 0) return;
      set(({ pendingMessages }) => ({
        pendingMessages: pendingMessages.map((message) => changed.get(message) ?? message),
      }));
      for (const message of changed.values()) armPendingMessageTimeout(message);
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
        const message = createPendingMessage(sent);
        set(({ pendingMessages }) => ({ pendingMessages: [...pendingMessages, message] }));
        armPendingMessageTimeout(message);
        return message.id;
      },

      markPendingMessageError: (id, errorMessage) =>
        change(hasId(id), (message) => ({ ...message, status: "error", errorMessage })),

      markPendingMessageSending: (id, content) =>
        change(hasId(id), (message) => ({
          ...message,
          ...content,
          status: "sending",
          errorMessage: undefined,
          afterTimestamp: getLatestEventTimestamp(message.conversationId),
          isStartTaskMessage: false,
        })),

      returnPendingMessage: (id, errorMessage) =>
        change(hasId(id), (message) => ({ ...message, status: "returned", errorMessage })),

      removePendingMessage: (id) => remove(hasId(id)),

      consumeMatchingPendingMessage: (conversationId, text, event) => {
        const { pendingMessages, confirmedEventIds } = get();
        const key = `${conversationId}:${event.id}`;
        if (pendingMessages.length === 0 || confirmedEventIds.has(key)) return null;
        const confirmed = findEchoed(pendingMessages, conversationId, text, event);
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
            // Without an echo, even one that has arrived counts as failed after a while.
            (message.status === "sending" || message.status === "error") &&
            isSameConversation(conversationId, message.conversationId),
        ),

      clearPendingMessages: () => set({ pendingMessages: [], confirmedEventIds: new Set() }),

      reassignPendingMessages: (fromConversationId, conversationId) =>
        change(
          (message) => message.conversationId === fromConversationId,
          (message) => ({ ...message, conversationId }),
        ),
    };
  });

/** The page's outbox: what the user sent, until the conversation shows it. */
export const usePendingMessageStore = createPendingMessageStore();

/** Whether a conversation shows the message until its own takes its place. */
export const isPendingIn = (conversationId: string | null) => (message: PendingMessage) =>
  conversationId !== null &&
  message.status !== "returned" &&
  isSameConversation(conversationId, message.conversationId);
