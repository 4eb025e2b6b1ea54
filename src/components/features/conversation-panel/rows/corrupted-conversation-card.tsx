import type { AppConversation } from "#/types/app-conversation.ts";

type CorruptedConversationCardProps = { conversation: AppConversation; onDelete: () => void };

export function CorruptedConversationCard(_props: CorruptedConversationCardProps) {
  return null;
}
