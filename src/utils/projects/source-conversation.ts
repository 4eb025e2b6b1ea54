import { compactId, type Project } from "@velquin/agent-server-client";
import type { AppConversation } from "#/types/app-conversation.ts";
import {
  ARCHIVED_TAG,
  hasConversationTagFlag,
} from "#/utils/conversations/conversation-tag-flags.ts";
import { TURNED_INTO_PROJECT_TAG_KEY } from "#/utils/conversations/conversation-tags.ts";
import { formatConversationMention } from "#/utils/conversations/format-conversation-mention.ts";
import { isConversationMissing } from "#/utils/conversations/sandbox-status.ts";

/** What a project needs to know of the conversation that it begins with. */
export type ProjectSourceConversation = Pick<
  AppConversation,
  "id" | "title" | "tags" | "selected_workspace" | "workspace"
>;

export const canTurnIntoProject = ({
  tags,
  sandbox_status,
}: Pick<AppConversation, "tags" | "sandbox_status">): boolean =>
  !tags?.project &&
  !hasConversationTagFlag(tags, ARCHIVED_TAG) &&
  !isConversationMissing(sandbox_status);

/** The project that was made from the conversation, unless it is gone. Without a list it counts as there. */
export function getConversationProjectId(
  { tags }: Pick<AppConversation, "tags">,
  projects: Project[] | undefined,
): string | null {
  const projectId = tags?.[TURNED_INTO_PROJECT_TAG_KEY];
  if (!projectId) return null;
  const isThere = projects?.some(({ id }) => compactId(id) === compactId(projectId)) ?? true;
  return isThere ? projectId : null;
}

/** What the coordinator of a new project hears first. */
export function buildTurnIntoProjectMessage({
  id,
  title,
}: Pick<ProjectSourceConversation, "id" | "title">): string {
  const mention = formatConversationMention(title ?? "", id);
  return `[System: the user started this project from the conversation ${mention}.] Read that conversation with read_conversation. If you need more of its history than that returns, look the conversation up on this server by its id, ${compactId(id)}, for example with the Velquin SDK skill, or with the Velquin API if you are running in a cloud sandbox. A suggestion for your first step: save what is useful there to project memory, such as the user's goal, preferences and decisions, so later conversations in the project start with it.`;
}
