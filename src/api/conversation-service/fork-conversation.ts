import type { ConversationInfo } from "@velquin/agent-server-client";
import { isCloudActive } from "#/api/cloud/active-cloud-backend.ts";
import {
  getStoredConversationMetadata,
  setStoredConversationMetadata,
} from "#/api/conversation-metadata-store.ts";
import { openActiveClient } from "./conversation-runtime.ts";

/** The new conversation has the history up to and including the event. */
export async function forkConversation(
  sourceConversationId: string,
  fromEventId: string,
  title?: string,
): Promise<ConversationInfo> {
  if (isCloudActive()) {
    throw new Error("Branching a conversation isn't supported on the cloud backend yet.");
  }
  const fork = await openActiveClient().forkConversation(sourceConversationId, {
    from_event_id: fromEventId,
    ...(title && { title }),
  });
  const metadata = getStoredConversationMetadata(sourceConversationId);
  if (metadata) {
    // The planner stays with the source: it would else be deleted with the fork.
    const { local_planning_conversation_id: _, ...copied } = metadata;
    setStoredConversationMetadata(fork.id, copied);
  }
  return fork;
}

/** Undefined for the first event. Searches don't tell it. */
export async function getEventParentId(
  conversationId: string,
  eventId: string,
): Promise<string | undefined> {
  return (await openActiveClient().getEvent(conversationId, eventId)).parent_id;
}
