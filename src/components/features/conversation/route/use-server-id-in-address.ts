/*
 * Swaps the id in the address for the one in the conversation's record when the two differ. The
 * rest of the address, a panel suffix and the search, is kept, and the history gets no extra
 * entry.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { conversationRecordQuery } from "#/hooks/conversations/conversation-record-query.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";

/** Only its record tells how a cloud writes the id of a conversation that the page hadn't seen before. */
export function useServerIdInAddress(
  conversationId: string,
  record: AppConversation | null | undefined,
): void {
  const queryClient = useQueryClient();
  const active = useActiveBackend();
  const { currentPath, currentSearch = "", navigate } = useNavigation();
  useEffect(() => {
    // After the swap both ids are the same, so the effect ends here instead of navigating again.
    if (!record || record.id === conversationId) return;
    // Stored before navigating, so that a query for the new id finds the record already in the
    // cache.
    queryClient.setQueryData(conversationRecordQuery(record.id, active).queryKey, record);
    const panel = currentPath.endsWith("/panel") ? "/panel" : "";
    const path = `/conversations/${encodePathSegment(record.id)}${panel}`;
    void navigate(`${path}${currentSearch}`, { replace: true });
  }, [queryClient, active, conversationId, record, currentPath, currentSearch, navigate]);
}
