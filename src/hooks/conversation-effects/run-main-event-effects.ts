import type { QueryClient } from "@tanstack/react-query";
import { dispatchClientToolCall } from "#/hooks/client-tools/dispatch-client-tool-call.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { isActionEvent, isExecutionStatusUpdate } from "#/utils/conversations/event-guards.ts";
import { followModelSwitch } from "./follow-model-switch.ts";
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
    // The first run after a stop goes by the user's settings of now.
    if (isExecutionStatusUpdate(event) && event.value === "running") {
      const queryKey = CONVERSATION_QUERY_KEYS.detailsOf(conversationId);
      void queryClient.invalidateQueries({ queryKey });
    }
  }
  dispatchClientToolCall(event, context);
}
