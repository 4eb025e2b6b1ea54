import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import type { AppConversation } from "#/types/app-conversation.ts";
import { conversationRecordQuery, isFetchedConversationId } from "./conversation-record-query.ts";

/** An id is only looked up where it was first seen: another backend doesn't know it. */
function useIsSameBackend(conversationId: string | null, backendId: string): boolean {
  const [first, setFirst] = useState({ conversationId, backendId });
  if (first.conversationId === conversationId) return first.backendId === backendId;
  setFirst({ conversationId, backendId });
  return true;
}

export function useUserConversation(
  conversationId: string | null,
  /** How long until it is read again, by what is known of it. */
  getInterval?: (record: AppConversation | null | undefined) => number,
) {
  const active = useActiveBackend();
  const { backend, orgId } = active;
  const isSameBackend = useIsSameBackend(conversationId, backend.id);
  return useQuery({
    ...conversationRecordQuery(conversationId, active),
    enabled:
      isFetchedConversationId(conversationId) &&
      isSameBackend &&
      (orgId !== null || !offers(backend, "accounts")),
    refetchInterval: ({ state }) => getInterval?.(state.data) ?? false,
    refetchOnWindowFocus: false,
  });
}
