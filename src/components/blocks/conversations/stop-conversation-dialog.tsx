/*
 * Joins the question about stopping to the request that does it.
 */
import { useStopConversation } from "#/hooks/conversations/use-stop-conversation.ts";
import { ConfirmStopConversationModal } from "./confirm-stop-conversation-modal.tsx";

type StopConversationDialogProps = { conversationId: string; onClose: () => void };

/** Asks, and stops the conversation's agent or sandbox. */
export function StopConversationDialog({ conversationId, onClose }: StopConversationDialogProps) {
  const { mutate: stopConversation } = useStopConversation();
  return (
    <ConfirmStopConversationModal
      onConfirm={() => {
        onClose();
        // mutate returns at once and doesn't throw when the request fails, so nothing here waits
        // for the outcome.
        stopConversation({ conversationId });
      }}
      onCancel={onClose}
    />
  );
}
