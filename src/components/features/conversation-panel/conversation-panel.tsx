export function ConversationPanel() {
  return null;
}
