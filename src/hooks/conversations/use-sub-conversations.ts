/*
 * Fetches the records of several child conversations with one batch request. The ids are part of
 * the cache key in their given order, so the same ids in another order are a separate entry. An
 * empty or absent list sends no request.
 */
import { useQuery } from "@tanstack/react-query";
import { connect } from "#/api/connect.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { isTransientRequestError } from "#/utils/errors/transient-error-retry.ts";
import { CONFIG_CACHE_OPTIONS, CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";

const MAX_RETRIES = 2;

/** The records of a conversation's children, in the order of their ids; null for one that is gone. */
export function useSubConversations(ids: readonly string[] | null | undefined) {
  const active = useActiveBackend();
  const known = ids ?? [];
  return useQuery({
    queryKey: [...CONVERSATION_QUERY_KEYS.subConversations, known, active.backend.id, active.orgId],
    queryFn: () =>
      connect(active, AgentServerConversationService).batchGetAppConversations([...known]),
    enabled: known.length > 0,
    staleTime: CONFIG_CACHE_OPTIONS.staleTime,
    // The count is 0 at the first failure, so 0 and 1 allow a retry and 2 doesn't: three attempts
    // at most, and just one if the error isn't transient.
    retry: (failureCount, error) => failureCount < MAX_RETRIES && isTransientRequestError(error),
  });
}
