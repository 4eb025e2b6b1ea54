import { createSeqTracker, type SeqTracker } from "#/utils/data/seq-tracker.ts";

/** What this page has followed of each conversation: it goes on when the user comes back. */
const followedConversations = new Map<string, SeqTracker>();

export function getFollowed(scope: string, conversationId: string): SeqTracker {
  const key = JSON.stringify([scope, conversationId]);
  const followed = followedConversations.get(key) ?? createSeqTracker();
  followedConversations.set(key, followed);
  return followed;
}

/** For a conversation that the page begins: its agent may be quicker than the first connection. */
export function followFromStart(scope: string, conversationId: string): void {
  const followed = getFollowed(scope, conversationId);
  if (followed.value === null) followed.start(-1);
}
