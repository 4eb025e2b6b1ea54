type ConfirmStopConversationModalProps = { onConfirm: () => void; onCancel: () => void };

export function ConfirmStopConversationModal(_props: ConfirmStopConversationModalProps) {
  return null;
}
