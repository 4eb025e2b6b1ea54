import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { getPathBasename } from "#/utils/conversations/workspace-paths.ts";

/** The name of the folder that the user has chosen for the open conversation; null without one. */
export function useWorkspaceName(): string | null {
  const path = useConversationRecord().data?.selected_workspace;
  return path ? getPathBasename(path) || path : null;
}
