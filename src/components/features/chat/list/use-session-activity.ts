import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import {
  type SessionActivityEntry,
  sessionActivityKey,
  useSessionActivityStore,
} from "#/stores/session-activity-store.ts";

const NO_SESSIONS: readonly SessionActivityEntry[] = [];

/** The attempts to bring the conversation's runtime up, and the key under which they are kept. */
export function useSessionActivity(conversationId: string | null) {
  const { backend, orgId } = useActiveBackend();
  const key = sessionActivityKey(backend.id, orgId, conversationId ?? "");
  const sessions = useSessionActivityStore(({ entries }) => entries[key] ?? NO_SESSIONS);
  return { key, sessions };
}
