import { notifyManager, useQueryClient } from "@tanstack/react-query";
import { useCallback, useSyncExternalStore } from "react";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import type { AppConversation } from "#/types/app-conversation.ts";

/**
 * The record of the conversation that the address shows, as soon as its own screen has read it. For what
 * stands on every page: to read it takes more code than all the rest of a sidebar.
 */
export function useShownConversationRecord() {
  const { conversationId } = useOptionalConversationId();
  const { backend, orgId } = useActiveBackend();
  const queryClient = useQueryClient();
  const subscribe = useCallback(
    // Queries begin while others render.
    (onChange: () => void) =>
      queryClient.getQueryCache().subscribe(notifyManager.batchCalls(onChange)),
    [queryClient],
  );
  const queryKey = CONVERSATION_QUERY_KEYS.detail(conversationId, backend.id, orgId);
  const state = useSyncExternalStore(subscribe, () =>
    queryClient.getQueryState<AppConversation | null>(queryKey),
  );
  return { data: state?.data, isPending: !state || state.status === "pending" };
}
