import {
  setConversationState,
  setPendingTaskDraft,
} from "#/utils/conversations/conversation-local-storage.ts";
import { getStartTaskId } from "./start-task-id.ts";

/** What the composer of a new conversation begins with, also of one that a cloud still prepares. */
export function beginDraft(conversationId: string, text: string): void {
  const taskId = getStartTaskId(conversationId);
  if (taskId) setPendingTaskDraft(taskId, text);
  else setConversationState(conversationId, { draftMessage: text });
}
