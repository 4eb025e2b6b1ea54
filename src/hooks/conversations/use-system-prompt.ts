import { skipToken, useQuery } from "@tanstack/react-query";
import { EventService } from "#/api/event-service.ts";
import { useEventStore } from "#/stores/event-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { isSystemPromptEvent } from "#/utils/conversations/event-guards.ts";
import { useConversationRecord } from "./use-conversation-record.ts";

/** Among so many events stands what the agent was told at the beginning. */
const FIRST_EVENTS = 10;

/** A planner beside the conversation has been told something else. */
const isOwnPrompt = (event: ConversationEvent) =>
  isSystemPromptEvent(event) && !event.isFromPlanningAgent;

/** What the agent of the open conversation was told, also while its first events aren't loaded. */
export function useSystemPrompt() {
  const { data: record } = useConversationRecord();
  const loaded = useEventStore(({ events }) => events.findLast(isOwnPrompt));
  const { data: read } = useQuery({
    queryKey: ["conversation", record?.id, "system-prompt"],
    queryFn:
      record && !loaded
        ? async () => {
            const { id, conversation_url, session_api_key } = record;
            const search = { limit: FIRST_EVENTS, sortOrder: "TIMESTAMP" } as const;
            const page = await EventService.searchEvents(
              id,
              conversation_url,
              session_api_key,
              search,
            );
            return page.items.find(isOwnPrompt) ?? null;
          }
        : skipToken,
    staleTime: Infinity,
    meta: { disableToast: true },
  });
  const event = loaded ?? read;
  return event && isSystemPromptEvent(event) ? event : undefined;
}
