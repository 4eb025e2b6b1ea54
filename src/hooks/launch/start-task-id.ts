import {
  isTaskConversationId,
  TASK_ID_PREFIX,
} from "#/utils/conversations/conversation-local-storage.ts";

/** Under which a conversation is known until its start task has made it. */
export const toTaskConversationId = (taskId: string): string => `${TASK_ID_PREFIX}${taskId}`;

export const getStartTaskId = (conversationId: string | null | undefined): string | null =>
  conversationId && isTaskConversationId(conversationId)
    ? conversationId.slice(TASK_ID_PREFIX.length)
    : null;
