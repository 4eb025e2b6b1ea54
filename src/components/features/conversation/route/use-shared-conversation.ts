/*
 * Asks the active backend through the cloud proxy for the public form of one conversation. Backend
 * and organisation are part of the query key, so their answers don't mix, and the caller decides
 * with enabled whether to ask at all.
 */
import { useQuery } from "@tanstack/react-query";
import type { SharedConversation } from "@velquin/agent-server-client";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { shouldRetryTransientError } from "#/query-client-config.ts";

/** What a cloud shows of a conversation to everyone; null when its owner doesn't share it. */
export function useSharedConversation(conversationId: string, { enabled }: { enabled: boolean }) {
  const { backend, orgId } = useActiveBackend();
  return useQuery({
    queryKey: ["shared-conversation", conversationId, backend.id, orgId],
    queryFn: async () => {
      const query = new URLSearchParams({ ids: conversationId });
      const found = await callCloudProxy<(SharedConversation | null)[] | null>({
        backend,
        orgId,
        method: "GET",
        path: `/api/shared-conversations?${query}`,
      });
      // One id was asked for, so the first entry is the answer. An empty list, a null entry and a
      // null body all become null, since a query function must not return undefined.
      return found?.[0] ?? null;
    },
    enabled,
    retry: shouldRetryTransientError,
  });
}
