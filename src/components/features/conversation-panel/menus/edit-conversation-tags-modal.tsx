import type { ConversationTags } from "#/utils/conversations/conversation-tags.ts";

type EditConversationTagsModalProps = {
  tags?: ConversationTags | null;
  onConfirm: (tags: ConversationTags) => void;
  onCancel: () => void;
};

export function EditConversationTagsModal(_props: EditConversationTagsModalProps) {
  return null;
}
