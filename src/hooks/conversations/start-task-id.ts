import {
  isTaskConversationId,
  TASK_ID_PREFIX,
} from "#/utils/conversations/conversation-local-storage.ts";

/** While a cloud prepares a conversation, the page calls it "task-" and the id of that task. */
export const toTaskConversationId = (taskId: string): string => `${TASK_ID_PREFIX}${taskId}`;

export const getStartTaskId = (conversationId: string | null | undefined): string | null =>
  conversationId && isTaskConversationId(conversationId)
    ? conversationId.slice(TASK_ID_PREFIX.length)
    : null;
