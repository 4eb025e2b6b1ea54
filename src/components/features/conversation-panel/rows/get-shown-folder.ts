import { compactId } from "@velquin/agent-server-client";
import type { AppConversation } from "#/types/app-conversation.ts";
import { getPathBasename } from "#/utils/conversations/workspace-paths.ts";

/** Where a conversation works. Empty for a folder that was only made for one, and so bears its id. */
export function getShownFolder({ selected_workspace, workspace }: AppConversation): string {
  const { working_dir } = workspace;
  const isMadeForOne = /^[\da-f]{32}/.test(compactId(getPathBasename(working_dir)));
  return selected_workspace || (isMadeForOne ? "" : working_dir);
}
