/*
 * Reads conversations that were shared, and their events page by page. The camelCase arguments
 * become the snake_case parameters that the routes take.
 */
import { ResourceClient } from "../http/resource-client.ts";
import type { SharedConversation } from "../records/conversation.ts";
import type { ConversationEvent } from "../records/event.ts";
import type { Page } from "../records/page.ts";

export class SharedConversationsClient extends ResourceClient {
  async getSharedConversation(id: string): Promise<SharedConversation | null> {
    const found = await this.http.get<(SharedConversation | null)[]>("/api/shared-conversations", {
      params: { ids: id },
    });
    // The route answers with a list, and one id was asked for, so the first entry is the answer.
    // An empty list and a null entry both become null.
    return found[0] ?? null;
  }

  async searchSharedEvents(query: { conversationId: string; limit: number; pageId?: string }) {
    return this.http.get<Page<ConversationEvent>>("/api/shared-events/search", {
      params: {
        conversation_id: query.conversationId,
        limit: query.limit,
        page_id: query.pageId,
      },
    });
  }
}
