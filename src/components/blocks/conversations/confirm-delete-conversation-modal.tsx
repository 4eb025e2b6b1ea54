export type ConfirmDeleteConversationModalProps = {
  onConfirm: () => void;
  onCancel: () => void;
  conversationTitle?: string;
  title?: string;
  description?: string;
  isConfirmDisabled?: boolean;
  isPending?: boolean;
};

export function ConfirmDeleteConversationModal(_props: ConfirmDeleteConversationModalProps) {
  return null;
}
