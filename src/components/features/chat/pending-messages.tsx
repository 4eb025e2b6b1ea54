import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { isSameConversation } from "#/stores/conversation-aliases.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { type PendingMessage, usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { isTaskConversationId } from "#/utils/conversations/conversation-local-storage.ts";
import { ChatMessage } from "./messages/chat-message.tsx";
import { ImageCarousel } from "./messages/image-carousel.tsx";
import { ExpansionSubScopeContext } from "./steps/expansion.ts";
import { useSendPendingMessage } from "./use-chat-submit.ts";

export const isPendingIn = (conversationId: string | null) => (message: PendingMessage) =>
  conversationId !== null && isSameConversation(conversationId, message.conversationId);

/** What the user has sent and the agent's server hasn't shown to have. */
export function PendingMessages({
  pendingLabel,
  showPendingStatus = true,
}: {
  /** What sending waits for. */
  pendingLabel?: string;
  showPendingStatus?: boolean;
}) {
  const { conversationId } = useOptionalConversationId();
  const pendingMessages = usePendingMessageStore((store) => store.pendingMessages);
  const { markPendingMessageSending, removePendingMessage } = usePendingMessageStore.getState();
  const sendPending = useSendPendingMessage();
  if (!conversationId) return null;

  const isTask = isTaskConversationId(conversationId);
  return pendingMessages
    .filter(isPendingIn(conversationId))
    .map(({ id, text, status, imageUrls }) => (
      <ExpansionSubScopeContext key={id} value={id}>
        {/* As far from the next one as the row that takes its place. */}
        <div className="pb-2">
          <ChatMessage
            type="user"
            message={text}
            pendingStatus={isTask ? undefined : status}
            pendingLabel={pendingLabel}
            showPendingStatus={showPendingStatus}
            onRetry={() => {
              markPendingMessageSending(id);
              void sendPending(id);
            }}
            onDismiss={() => removePendingMessage(id)}
            onStop={() => {
              useConversationStore.getState().restoreMessageToInputIfEmpty(text);
              removePendingMessage(id);
            }}
          >
            {imageUrls.length > 0 && <ImageCarousel size="small" images={[...imageUrls]} />}
          </ChatMessage>
        </div>
      </ExpansionSubScopeContext>
    ));
}
