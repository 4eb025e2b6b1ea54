/*
 * Reads the record of one conversation with the shared query options and adds when it may run and
 * how often it repeats.
 */
import { useQuery } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useIsSameBackend } from "#/hooks/backends/use-is-same-backend.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { conversationRecordQuery, isFetchedConversationId } from "./conversation-record-query.ts";

export function useUserConversation(
  conversationId: string | null,
  /** How long until it is read again, by what is known of it. */
  getInterval?: (record: AppConversation | null | undefined) => number,
) {
  const active = useActiveBackend();
  const { backend, orgId } = active;
  const isSameBackend = useIsSameBackend(conversationId);
  // A backend with accounts has to wait for an organisation id; on one without them, null is no
  // obstacle.
  return useQuery({
    ...conversationRecordQuery(conversationId, active),
    enabled:
      isFetchedConversationId(conversationId) &&
      isSameBackend &&
      (orgId !== null || !offers(backend, "accounts")),
    // The interval is worked out from the latest record, and without getInterval there is no
    // polling.
    refetchInterval: ({ state }) => getInterval?.(state.data) ?? false,
    refetchOnWindowFocus: false,
  });
}
