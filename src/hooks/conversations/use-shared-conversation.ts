/*
 * Reads one shared conversation into a cache entry that belongs to its id, the backend and the
 * organisation, so a switch of either never shows the answer of the other. The meta flag for
 * errors is quiet unless a caller asks for a toast.
 */
import { useQuery } from "@tanstack/react-query";
import { SharedConversationService } from "#/api/shared-conversation-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { shouldRetryTransientError } from "#/query-client-config.ts";

/** What its owner shows of a conversation to everyone; null when it isn't shared. */
export function useSharedConversation(
  conversationId: string,
  { enabled = true, showErrorToast = false } = {},
) {
  const { backend, orgId } = useActiveBackend();
  return useQuery({
    queryKey: ["shared-conversation", conversationId, backend.id, orgId],
    queryFn: () => SharedConversationService.getSharedConversation(conversationId),
    enabled,
    retry: shouldRetryTransientError,
    meta: { disableToast: !showErrorToast },
  });
}
