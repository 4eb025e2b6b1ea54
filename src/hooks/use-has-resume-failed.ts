import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { sessionActivityKey, useSessionActivityStore } from "#/stores/session-activity-store.ts";
import { useOptionalConversationId } from "./use-conversation-id.ts";

/** Whether the open conversation's sandbox sleeps on, since it could not be woken. */
export function useHasResumeFailed(): boolean {
  const { backend, orgId } = useActiveBackend();
  const { conversationId } = useOptionalConversationId();
  const key = sessionActivityKey(backend.id, orgId, conversationId ?? "");
  return useSessionActivityStore(({ entries }) => entries[key]?.at(-1)?.phase === "failed");
}
