import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { useGoalStore } from "#/stores/goal-store.ts";

/**
 * Tells the agent what became of its call, in a message that the chat hides. Takes the environment in
 * which the agent made the call.
 */
export async function postClientToolResult(
  environment: ActiveBackend,
  conversationId: string,
  prefix: string,
  result: Record<string, unknown>,
): Promise<void> {
  // A message would break into the loop that works towards the goal.
  if (useGoalStore.getState().statusByConversation[conversationId]?.active) return;
  await connect(environment, AgentServerConversationService).sendMessage(conversationId, {
    role: "user",
    content: [{ type: "text", text: prefix + JSON.stringify(result) }],
  });
}
