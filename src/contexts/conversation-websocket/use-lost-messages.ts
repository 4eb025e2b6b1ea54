import { useEffect } from "react";
import { isSameConversation } from "#/stores/conversation-aliases.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import type { ConversationMode } from "#/utils/conversations/conversation-local-storage.ts";

/** A message may have taken another way, which is slower. */
const LAST_CHANCE_MS = 10_000;

/**
 * Offers to send again what went down with a connection: the next one has told all that the
 * conversation holds, and the message isn't there. Should it still come, it counts as sent.
 */
export function useLostMessages(
  conversationId: string | null,
  mode: ConversationMode,
  isReady: boolean,
): void {
  useEffect(() => {
    if (!isReady || !conversationId) return;
    const unheard = usePendingMessageStore
      .getState()
      .pendingMessages.filter(
        (message) =>
          message.status === "sending" &&
          message.mode === mode &&
          !message.isStartTaskMessage &&
          isSameConversation(conversationId, message.conversationId),
      );
    if (unheard.length === 0) return;
    const timer = setTimeout(() => {
      const { pendingMessages, markPendingMessageError } = usePendingMessageStore.getState();
      for (const message of unheard) {
        if (pendingMessages.includes(message))
          markPendingMessageError(message.id, "Send timed out");
      }
    }, LAST_CHANCE_MS);
    return () => clearTimeout(timer);
  }, [conversationId, mode, isReady]);
}
