import {
  type ConversationEvent,
  type Page,
  type SharedConversation,
  SharedConversationsClient,
} from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "./agent-server-config.ts";
import { getActiveCloudBackend, isCloudActive } from "./cloud/active-cloud-backend.ts";
import { callCloudProxy } from "./cloud/proxy.ts";

const EVENTS_PER_PAGE = 100;

const openClient = () => new SharedConversationsClient(getAgentServerClientOptions());

function readFromCloud<Answer>(path: string, query: Record<string, string>): Promise<Answer> {
  return callCloudProxy<Answer>({
    ...getActiveCloudBackend("Shared conversation calls require a cloud backend."),
    method: "GET",
    path: `${path}?${new URLSearchParams(query)}`,
  });
}

/** What everybody may read of a conversation whose owner shares it. */
export const SharedConversationService = {
  /** Null when it isn't shared, or isn't there. */
  async getSharedConversation(id: string): Promise<SharedConversation | null> {
    if (!isCloudActive()) return openClient().getSharedConversation(id);
    const found = await readFromCloud<(SharedConversation | null)[] | null>(
      "/api/shared-conversations",
      { ids: id },
    );
    return found?.[0] ?? null;
  },

  /** From the oldest event on. */
  async searchSharedEvents(
    conversationId: string,
    pageId: string | null,
  ): Promise<Page<ConversationEvent>> {
    if (!isCloudActive()) {
      return openClient().searchSharedEvents({
        conversationId,
        limit: EVENTS_PER_PAGE,
        pageId: pageId ?? undefined,
      });
    }
    return readFromCloud("/api/shared-events/search", {
      conversation_id: conversationId,
      limit: String(EVENTS_PER_PAGE),
      ...(pageId && { page_id: pageId }),
    });
  },
};
