import { isDefaultConversationTitle } from "#/hooks/conversations/use-conversation-record.ts";
import { MAX_PROJECT_NAME_LENGTH } from "#/utils/projects/project-limits.ts";
import type { ProjectSourceConversation } from "#/utils/projects/source-conversation.ts";

/** What fits of the title, without half a character at the end; empty until there is one. */
export function getSourceProjectName({
  id,
  title,
}: Pick<ProjectSourceConversation, "id" | "title">): string {
  if (!title || isDefaultConversationTitle(title, id)) return "";
  const short = title.trim().slice(0, MAX_PROJECT_NAME_LENGTH);
  return short.replace(/\p{Surrogate}$/u, "").trim();
}
