export function SharedConversationList() {
  return null;
}
