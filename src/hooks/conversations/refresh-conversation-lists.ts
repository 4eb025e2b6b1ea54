import type { QueryClient } from "@tanstack/react-query";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";

/** For when a start was asked for, or has become a conversation. Nobody waits for it. */
export function refreshConversationLists(queryClient: QueryClient): void {
  void queryClient.invalidateQueries({ queryKey: CONVERSATION_QUERY_KEYS.lists });
  void queryClient.invalidateQueries({ queryKey: ["start-tasks"] });
}
