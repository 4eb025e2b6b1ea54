export function SharedConversationLayoutsMenu() {
  return null;
}
