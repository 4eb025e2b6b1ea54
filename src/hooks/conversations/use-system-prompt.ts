import { useQuery } from "@tanstack/react-query";
import type { SystemPromptEvent } from "@velquin/agent-server-client";
import { EventService } from "#/api/event-service.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useEventStore } from "#/stores/event-store.ts";
import type { Stored, UiEvent } from "#/types/conversation-event.ts";
import { isSystemPromptEvent } from "#/utils/conversations/event-guards.ts";
import { useConversationRecord } from "./use-conversation-record.ts";

/** The planning agent has another one. */
const isOwnSystemPrompt = (event: UiEvent): event is Stored<SystemPromptEvent> =>
  isSystemPromptEvent(event) && !event.isFromPlanningAgent;

/** What the agent of the open conversation was started with, if that is known. */
export function useSystemPrompt(): SystemPromptEvent | undefined {
  const { data: record } = useConversationRecord();
  const loaded = useEventStore(({ events }) => events.findLast(isOwnSystemPrompt));
  // It is among the first events, and of a long history the page has only the end.
  const { data: first } = useQuery({
    queryKey: CONVERSATION_QUERY_KEYS.systemPrompt(record?.id ?? null),
    queryFn: async () => {
      const { id = "", conversation_url, session_api_key } = record ?? {};
      const search = { limit: 20, sortOrder: "TIMESTAMP" } as const;
      const page = await EventService.searchEvents(id, conversation_url, session_api_key, search);
      return page.items.findLast(isOwnSystemPrompt) ?? null;
    },
    enabled: Boolean(record && !loaded),
    staleTime: Infinity,
    retry: false,
    meta: { disableToast: true },
  });
  const event = loaded ?? first;
  return event && isOwnSystemPrompt(event) ? event : undefined;
}
