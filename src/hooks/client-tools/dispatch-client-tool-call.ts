/*
 * Recognises which kind of tool call an event holds and starts the handler for it. It returns
 * without waiting: the asynchronous handlers run on by themselves, and their outcome doesn't reach
 * the caller. Events that match no guard do nothing.
 */
import type { QueryClient } from "@tanstack/react-query";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import {
  isAutomationFormUpdateAction,
  isLaunchChildConversationAction,
  isRequestSecretAction,
  isTavrelUIAction,
} from "#/utils/conversations/event-guards.ts";
import { applyAutomationFormCall } from "./apply-automation-form-call.ts";
import { handleLaunchChildConversation } from "./handle-launch-child-conversation.ts";
import { enqueueSecretRequest } from "./secret-requests.ts";
import { dispatchTavrelUIAction } from "./tavrel-ui.ts";

type CallContext = { conversationId: string | null; queryClient: QueryClient };

/** Carries out the agent's calls of the tools that this page brings. */
export function dispatchClientToolCall(event: ConversationEvent, context: CallContext): void {
  const { conversationId, queryClient } = context;
  if (isTavrelUIAction(event)) dispatchTavrelUIAction(event.action, conversationId);
  // UI actions are passed on even without a conversation; the calls below need its id to know
  // where their result belongs.
  if (!conversationId) return;
  if (isLaunchChildConversationAction(event)) {
    const call = { parentId: conversationId, toolCallId: event.tool_call_id, queryClient };
    // Failures while loading or launching are caught and logged inside, so dropping the promise
    // leaves no unhandled rejection from them.
    void handleLaunchChildConversation(event.action, call);
  }
  if (isAutomationFormUpdateAction(event)) {
    void applyAutomationFormCall(event.action, conversationId, event);
  }
  if (isRequestSecretAction(event)) {
    void enqueueSecretRequest(event.action, conversationId, event.tool_call_id);
  }
}
