export function ConversationCardSkeleton() {
  return null;
}
