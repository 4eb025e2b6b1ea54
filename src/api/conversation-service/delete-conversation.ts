/*
 * Deletes a conversation on a cloud or on an agent server, and then what is stored about it here.
 * One scope can serve many calls; it holds the backend, and for an agent server also the client.
 * There the planning conversations go before the conversation that they belong to.
 */
import type { ConversationClient } from "@velquin/agent-server-client";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { deleteCloudConversation } from "#/api/cloud/conversation-service.api.ts";
import { removeStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { openActiveClient } from "./conversation-runtime.ts";
import { getLocalPlanningConversationIds } from "./planning-conversations.ts";

/** Where deletions go, also when the user switches while they are asked or while many run. */
export type ConversationDeletionScope = ActiveBackend &
  ({ kind: "cloud" } | { kind: "local"; client: ConversationClient });

export function createConversationDeletionScope(): ConversationDeletionScope {
  const active = getActiveBackend();
  return active.backend.kind === "cloud"
    ? { kind: "cloud", ...active }
    : { kind: "local", client: openActiveClient(), ...active };
}

async function deletePlanner(client: ConversationClient, id: string): Promise<void> {
  // A failure is only logged, so that a planner that can't be deleted doesn't keep its parent from
  // being deleted. Its metadata goes either way.
  try {
    await client.deleteConversation(id);
  } catch (error) {
    console.warn(`Failed to delete planning conversation ${id}`, error);
  }
  removeStoredConversationMetadata(id);
}

export async function deleteConversation(
  conversationId: string,
  scope = createConversationDeletionScope(),
  /** The server can't read the conversation. */
  { broken = false } = {},
): Promise<void> {
  if (scope.kind === "cloud") {
    const { backend, orgId } = scope;
    await deleteCloudConversation(conversationId, { backend, orgId });
  } else {
    const { client } = scope;
    // A broken conversation skips the lookup, so it is deleted without its planners.
    const planners = broken ? [] : await getLocalPlanningConversationIds(conversationId, client);
    await Promise.all(planners.map((id) => deletePlanner(client, id)));
    // A rejection here ends the call before the metadata is removed, so the deletion can be tried
    // again.
    await client.deleteConversation(conversationId);
  }
  removeStoredConversationMetadata(conversationId);
}
