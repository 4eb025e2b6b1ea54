// A conversation that a cloud is still starting goes by the id of its start task. What was said to the
// one belongs to the other.

type BranchNavigation = { fromConversationId: string; toConversationId: string };

const startTaskIds = new Map<string, string>();
let branchNavigation: BranchNavigation | null = null;

/** The start task's id is that of its placeholder, with "task-" in front. */
export function registerConversationAlias(conversationId: string, startTaskId: string): void {
  startTaskIds.set(conversationId, startTaskId);
}

export function unregisterConversationAlias(conversationId: string): void {
  startTaskIds.delete(conversationId);
}

/** Whether the candidate is the conversation, or the start task that it came from. */
export const isSameConversation = (conversationId: string, candidate: string): boolean =>
  candidate === conversationId || candidate === startTaskIds.get(conversationId);

/** Tells the page that opens next where the user comes from. */
export function setBranchNavigation(fromConversationId: string, toConversationId: string): void {
  branchNavigation = { fromConversationId, toConversationId };
}

/** Null, and the note stays, for a conversation that it doesn't lead to. */
export function consumeBranchNavigation(conversationId: string): BranchNavigation | null {
  if (branchNavigation?.toConversationId !== conversationId) return null;
  const navigation = branchNavigation;
  branchNavigation = null;
  return navigation;
}
