/*
 * Runs the side effects of one new event of the open conversation. The effects shared with
 * planning conversations come first, with the conversation as its own source. Those that change
 * cached queries, follow a model switch or track a question need a conversation id and are skipped
 * without one. Client tool calls are dispatched last, in either case, with the whole context.
 */
import type { QueryClient } from "@tanstack/react-query";
import { dispatchClientToolCall } from "#/hooks/client-tools/dispatch-client-tool-call.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { isActionEvent } from "#/utils/conversations/event-guards.ts";
import { followModelSwitch } from "./follow-model-switch.ts";
import { followQuestion } from "./follow-question.ts";
import { invalidateQueriesForAction } from "./invalidate-queries-for-action.ts";
import { runSharedEventEffects } from "./shared-event-effects.ts";

type MainEventContext = { conversationId: string | null; queryClient: QueryClient };

/** What follows from an event of the open conversation that was not in the store before. */
export function runMainEventEffects(event: ConversationEvent, context: MainEventContext): void {
  const { conversationId, queryClient } = context;
  runSharedEventEffects(event, {
    conversationId,
    sourceConversationId: conversationId,
    sourcePrefix: "",
  });
  if (conversationId) {
    if (isActionEvent(event)) invalidateQueriesForAction(event, conversationId, queryClient);
    followModelSwitch(event, conversationId, queryClient);
    followQuestion(event, conversationId, queryClient);
  }
  dispatchClientToolCall(event, context);
}
