import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import {
  getConversationServerInfo,
  usesIsolatedWorkspace,
} from "#/api/conversation-server-info.ts";
import type { ProjectSourceConversation } from "#/utils/projects/source-conversation.ts";

/** The folder of the host in which the conversation works. A container's own can't be used elsewhere. */
export async function resolveConversationWorkspaceDir({
  id,
  selected_workspace,
  workspace,
}: ProjectSourceConversation): Promise<string | null> {
  if (selected_workspace) return selected_workspace;
  if (!workspace.working_dir) return null;
  if (getStoredConversationMetadata(id)?.workspace_mode === "docker_container") return null;
  const isIsolated = usesIsolatedWorkspace(await getConversationServerInfo());
  return isIsolated ? null : workspace.working_dir;
}
