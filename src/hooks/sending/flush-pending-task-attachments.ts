import { registerConversationAlias } from "#/stores/conversation-aliases.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { getFirstMessage, setFirstMessage } from "#/utils/conversations/first-message.ts";
import { sendMessageWithAttachments } from "./send-message-with-attachments.ts";

/**
 * For when a start has become a conversation, or the start task of one: what was written for it goes
 * there, and is sent as soon as it can be.
 */
export async function flushPendingTaskAttachments(
  startId: string,
  conversationId: string,
): Promise<void> {
  registerConversationAlias(conversationId, startId);
  const { pendingMessages, reassignPendingMessages } = usePendingMessageStore.getState();
  const [first] = pendingMessages.filter((message) => message.conversationId === startId);
  const text = first?.text ?? getFirstMessage(startId);
  if (text) setFirstMessage(conversationId, text);
  setFirstMessage(startId, null);
  reassignPendingMessages(startId, conversationId);
  const waiting = usePendingMessageStore
    .getState()
    .pendingMessages.filter(
      (message) => message.conversationId === conversationId && message.status === "waiting",
    );
  await Promise.all(waiting.map(({ id }) => sendMessageWithAttachments(id)));
}
