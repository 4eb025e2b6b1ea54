const MAX_MATCHES = 6;

/** The first of those whose title has every word somewhere. */
export function findConversationsByTitle<Conversation extends { title: string | null }>(
  conversations: readonly Conversation[],
  query: string,
): Conversation[] {
  const words = query.toLowerCase().split(/\s+/);
  return conversations
    .filter(({ title }) => words.every((word) => (title ?? "").toLowerCase().includes(word)))
    .slice(0, MAX_MATCHES);
}
