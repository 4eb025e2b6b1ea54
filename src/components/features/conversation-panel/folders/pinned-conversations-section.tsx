import type { AppConversation } from "#/types/app-conversation.ts";
import type { RenderConversationRow } from "../types.ts";

type PinnedConversationsSectionProps = {
  conversations: AppConversation[];
  isPreviewExpanded: boolean;
  onTogglePreview: () => void;
  activeConversationId: string | null;
  hasDivider: boolean;
  renderRow: RenderConversationRow;
};

export function PinnedConversationsSection(_props: PinnedConversationsSectionProps) {
  return null;
}
