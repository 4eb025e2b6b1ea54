/*
 * Reads page after page until the server names no next one, and returns each conversation once, in
 * the order first met. The signal is checked before each read.
 */
import type { ConversationPage } from "#/hooks/conversations/refresh-conversation-pages.ts";
import type { AppConversation } from "#/types/app-conversation.ts";

const PAGE_SIZE = 100;

/** Fails rather than to leave some out. */
export async function readAllConversations(
  readPage: (limit: number, pageId: string | null) => Promise<ConversationPage>,
  signal: AbortSignal,
): Promise<AppConversation[]> {
  const conversations = new Map<string, AppConversation>();
  const pageIds = new Set<string | null>();
  let pageId: string | null = null;
  do {
    signal.throwIfAborted();
    const page: ConversationPage = await readPage(PAGE_SIZE, pageId);
    const countBefore = conversations.size;
    for (const one of page.items) if (!conversations.has(one.id)) conversations.set(one.id, one);
    pageId = page.next_page_id;
    // A next page already named, or a page without a new conversation, would let the loop run on.
    // If page "b" names "b" again, this throws; a last page without news is fine.
    const leadsNowhere = pageIds.has(pageId) || conversations.size === countBefore;
    if (pageId !== null && leadsNowhere) throw new Error(`The page ${pageId} leads nowhere.`);
    pageIds.add(pageId);
  } while (pageId !== null);
  return [...conversations.values()];
}
