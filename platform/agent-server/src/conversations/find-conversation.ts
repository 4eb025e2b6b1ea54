/*
 * Looks up the conversation by the `id` in the request's path and turns a miss into a 404, so
 * callers need no check of their own.
 */
import { ApiError, type ApiRequest } from "../../../server-kit/src/http/route.ts";
import type { Conversation } from "./conversation.ts";
import type { ConversationStore } from "./conversation-store.ts";

/** The conversation that the request's path names. */
export function findConversation(store: ConversationStore, { params }: ApiRequest): Conversation {
  const conversation = store.find(params.id ?? "");
  if (!conversation) throw new ApiError(404, "Conversation not found");
  return conversation;
}
