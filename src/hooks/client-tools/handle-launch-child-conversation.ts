/*
 * Loads the launch code on demand and hands it the call; a failure of either step ends as a
 * console warning.
 */
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { LAUNCH_CHILD_CONVERSATION_TOOL_NAME } from "#/constants/child-conversation.ts";
import type { LaunchCall } from "./child-conversation-params.ts";

/** Few conversations need the code for it, and each would wait for that. */
export async function handleLaunchChildConversation(
  action: Record<string, unknown>,
  call: LaunchCall,
): Promise<void> {
  // Read before the import is awaited, because the user may switch backends meanwhile and the
  // launch belongs to the one active when the call came.
  const environment = getActiveBackend();
  try {
    const { launchChildConversation } = await import("./launch-child-conversation.ts");
    await launchChildConversation(action, call, environment);
  } catch (error) {
    const source = `[${LAUNCH_CHILD_CONVERSATION_TOOL_NAME}]`;
    console.warn(`${source} Failed to report the launch result:`, error);
  }
}
