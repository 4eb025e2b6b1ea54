import { useInfiniteQuery } from "@tanstack/react-query";
import type { ConversationEvent, Page } from "@velquin/agent-server-client";
import { SharedConversationService } from "#/api/shared-conversation-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { isAgentEvent } from "#/utils/conversations/event-guards.ts";

/** A conversation that changes while the pages load can have an event in two of them. */
function joinPages({ pages }: { pages: Page<ConversationEvent>[] }): ConversationEvent[] {
  const byId = new Map<string, ConversationEvent>();
  for (const event of pages.flatMap(({ items }) => items)) {
    if (isAgentEvent(event) && !byId.has(event.id)) byId.set(event.id, event);
  }
  return [...byId.values()];
}

/** The history of a shared conversation, from its beginning. */
export function useSharedConversationEvents(conversationId: string) {
  const { backend, orgId } = useActiveBackend();
  return useInfiniteQuery({
    queryKey: ["shared-conversation-events", conversationId, backend.id, orgId],
    queryFn: ({ pageParam }) =>
      SharedConversationService.searchSharedEvents(conversationId, pageParam),
    initialPageParam: null as string | null,
    // A server may lead in a circle, or on and on without an event.
    getNextPageParam: ({ items, next_page_id: next }, _pages, _last, read) =>
      items.length === 0 || read.includes(next) ? null : next,
    select: joinPages,
    retry: false,
    // It would read all pages again.
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
    meta: { disableToast: true },
  });
}
