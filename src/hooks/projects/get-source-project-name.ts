import { isDefaultConversationTitle } from "#/hooks/conversations/use-conversation-record.ts";
import type { ProjectSourceConversation } from "#/utils/projects/source-conversation.ts";

export const MAX_PROJECT_NAME_LENGTH = 256;

/** What fits of the title, without half a character at the end; empty until there is one. */
export function getSourceProjectName({
  id,
  title,
}: Pick<ProjectSourceConversation, "id" | "title">): string {
  if (!title || isDefaultConversationTitle(title, id)) return "";
  const short = title.trim().slice(0, MAX_PROJECT_NAME_LENGTH);
  return short.replace(/\p{Surrogate}$/u, "").trim();
}
