import type { QueryClient } from "@tanstack/react-query";
import { changeCachedConversation } from "#/hooks/conversations/cached-conversations.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { isAskUserAnswerEvent } from "#/utils/conversations/chat-visibility.ts";
import { isAskUserAction, isUserMessageEvent } from "#/utils/conversations/event-guards.ts";
import { readText } from "#/utils/conversations/tool-record.ts";

/**
 * Lists tell of a conversation whose agent has asked the user something. They would learn only with
 * their next refresh that it has, or that it was answered.
 */
export function followQuestion(
  event: ConversationEvent,
  conversationId: string,
  queryClient: QueryClient,
): void {
  const isMessage = event.source === "user" && isUserMessageEvent(event) && !event.sender;
  const isAnswer = isMessage || isAskUserAnswerEvent(event);
  const question = isAskUserAction(event) && readText(event.action.question);
  if (!isAnswer && !question) return;
  changeCachedConversation(queryClient, conversationId, (conversation) => {
    const { ask, ...tags } = conversation.tags ?? {};
    if (question) return { ...conversation, tags: { ...tags, ask: question } };
    return ask ? { ...conversation, tags } : conversation;
  });
}
