import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { resumeConversationRuntime } from "#/api/conversation-service/control-conversation.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { sessionActivityKey, useSessionActivityStore } from "#/stores/session-activity-store.ts";

/** Lets the agent go on. The chat shows how a sandbox wakes, below what it shows now. */
export async function resumeConversation(conversationId: string): Promise<void> {
  const { backend, orgId } = getActiveBackend();
  const key = sessionActivityKey(backend.id, orgId, conversationId);
  await resumeConversationRuntime(conversationId, async (wake) => {
    const { loadedConversationId, uiEvents } = useEventStore.getState();
    const { begin, observe } = useSessionActivityStore.getState();
    begin(key, "resume", loadedConversationId === conversationId ? uiEvents.at(-1)?.id : undefined);
    try {
      await wake();
    } catch (error) {
      observe(key, "ERROR");
      throw error;
    }
  });
}
