import type { ConversationPage } from "#/hooks/conversations/refresh-conversation-pages.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { uniqueById } from "#/utils/data/unique-by-id.ts";

const PAGE_SIZE = 100;

/** Fails rather than to leave some out. */
export async function readAllConversations(
  readPage: (limit: number, pageId: string | null) => Promise<ConversationPage>,
  signal: AbortSignal,
): Promise<AppConversation[]> {
  const conversations: AppConversation[] = [];
  const pageIds = new Set<string>();
  let pageId: string | null = null;
  do {
    signal.throwIfAborted();
    const page: ConversationPage = await readPage(PAGE_SIZE, pageId);
    conversations.push(...page.items);
    pageId = page.next_page_id;
    if (pageId !== null && pageIds.has(pageId)) throw new Error(`The page ${pageId} came twice.`);
    if (pageId !== null) pageIds.add(pageId);
  } while (pageId !== null);
  return uniqueById(conversations);
}
