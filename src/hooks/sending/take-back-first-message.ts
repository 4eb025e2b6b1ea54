/*
 * Clears a failed start's pending messages and stored first message, and hands the text on
 * together with the first pending message.
 */
import { isSameConversation } from "#/stores/conversation-aliases.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { getFirstMessage, setFirstMessage } from "#/utils/conversations/first-message.ts";

/** Gives the home page's composer what a failed start was made of, to be edited there. */
export function takeBackFirstMessage(startId: string, knownText?: string): void {
  const { pendingMessages, removePendingMessage } = usePendingMessageStore.getState();
  const written = pendingMessages.filter((message) =>
    isSameConversation(startId, message.conversationId),
  );
  for (const { id } of written) removePendingMessage(id);
  const [first] = written;
  // An empty pending text still wins, but an empty `knownText` gives way to the stored message,
  // which must be read before it is cleared.
  const text = first?.text ?? (knownText || getFirstMessage(startId) || "");
  setFirstMessage(startId, null);
  useConversationStore.getState().setMessageToSend(text, "home", first);
}
