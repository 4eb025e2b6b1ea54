import { connect } from "#/api/connect.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationChange } from "./use-conversation-change.ts";

type Renaming = { conversationId: string; newTitle: string };

export function useUpdateConversationTitle() {
  const environment = useActiveBackend();
  return useConversationChange<Renaming>({
    send: ({ conversationId, newTitle }) =>
      connect(environment, AgentServerConversationService).updateConversationTitle(
        conversationId,
        newTitle,
      ),
    apply: (conversation, { newTitle }) => ({
      ...conversation,
      title: newTitle,
      title_generation: null,
      updated_at: new Date().toISOString(),
    }),
    undo(now, { title, title_generation, updated_at }, renamed) {
      return now.title === renamed.title ? { ...now, title, title_generation, updated_at } : now;
    },
  });
}
