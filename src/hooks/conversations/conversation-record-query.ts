import { CancelledError, type QueryFunctionContext, queryOptions } from "@tanstack/react-query";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { shouldRetryTransientError } from "#/query-client-config.ts";
import { isStartId } from "#/stores/conversation-launch-store.ts";
import { CONFIG_CACHE_OPTIONS, CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";

/** Whether there is a conversation behind the id, and not the start of one. */
export const isFetchedConversationId = (conversationId: string | null): conversationId is string =>
  Boolean(conversationId) && !isStartId(conversationId ?? "");

/**
 * Ends a read that has become pointless. What was known before stays. The query itself has to be
 * cancelled: to throw a cancellation is to fail, so that it is tried again and counts as loading for ever.
 */
export async function cancelRead({
  client,
  queryKey,
}: Pick<QueryFunctionContext, "client" | "queryKey">): Promise<never> {
  await client.cancelQueries({ queryKey, exact: true });
  throw new CancelledError({ revert: true });
}

export function conversationRecordQuery(conversationId: string | null, active: ActiveBackend) {
  return queryOptions({
    ...CONFIG_CACHE_OPTIONS,
    queryKey: CONVERSATION_QUERY_KEYS.detail(conversationId, active.backend.id, active.orgId),
    async queryFn(context) {
      const now = getActiveBackend();
      if (now.backend.id !== active.backend.id || now.orgId !== active.orgId) {
        return cancelRead(context);
      }
      if (!isFetchedConversationId(conversationId)) return null;
      const [record] = await AgentServerConversationService.batchGetAppConversations([
        conversationId,
      ]);
      return record ?? null;
    },
    retry: (failures, error) => shouldRetryTransientError(failures, error),
  });
}
