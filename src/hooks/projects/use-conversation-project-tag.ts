import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useProjectsEnabled } from "./use-projects-enabled.ts";

/** The project of the open conversation, while projects are on. */
export function useConversationProjectTag(): string | null {
  const { data: record } = useConversationRecord();
  return (useProjectsEnabled() && record?.tags?.project) || null;
}
