// A conversation that is still being started goes by the id of its start. What was said to the one
// belongs to the other.

const startIds = new Map<string, string>();

export function registerConversationAlias(conversationId: string, startId: string): void {
  startIds.set(conversationId, startId);
}

/** Whether both are one conversation, under the same id or under that of its start. */
export const isSameConversation = (one: string, other: string): boolean =>
  one === other || startIds.get(one) === other || startIds.get(other) === one;
