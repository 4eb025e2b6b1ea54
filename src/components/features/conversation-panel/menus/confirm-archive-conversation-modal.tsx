type ConfirmArchiveConversationModalProps = {
  onConfirm: () => void;
  onCancel: () => void;
  conversationTitle?: string;
};

export function ConfirmArchiveConversationModal(_props: ConfirmArchiveConversationModalProps) {
  return null;
}
