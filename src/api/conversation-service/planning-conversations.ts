/*
 * Starts a planner beside an existing conversation and later finds the planners that belong to
 * one. A start reads the parent for its folder and profiles, lets the request builder turn them
 * into a request, creates the conversation and notes its id in the metadata stored for the parent.
 * The lookup goes the other way: it asks the server for the parent's children, keeps the planners
 * among them and adds the noted id. The two halves share nothing but that stored note.
 */
import { ConversationClient } from "@velquin/agent-server-client";
import { toAppConversation } from "#/api/agent-server-adapter/app-conversation.ts";
import {
  getAgentServerClientOptions,
  getAgentServerWorkingDir,
} from "#/api/agent-server-config.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { isCloudActive } from "#/api/cloud/active-cloud-backend.ts";
import { connect } from "#/api/connect.ts";
import {
  getStoredConversationMetadata,
  mergeStoredConversationMetadata,
} from "#/api/conversation-metadata-store.ts";
import { fetchBackendExecutionRuntime } from "#/api/conversation-server-info.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { isPlannerConversationOf } from "#/utils/conversations/plan-file.ts";
import { openActiveClient } from "./conversation-runtime.ts";
import { batchGetAppConversations, readConversationInfos } from "./read-conversations.ts";

/** Starts the agent that writes the plan for another conversation. */
export async function createLocalPlanningConversation(
  parentConversationId: string,
  initialMessage?: string,
): Promise<AppConversation> {
  if (isCloudActive()) {
    throw new Error("Local planning conversations require a local backend.");
  }
  // Backend and connection are read before the first await. A switch to another backend during the
  // import therefore doesn't change where the planner is created.
  const environment = getActiveBackend();
  const connection = getAgentServerClientOptions();
  // Only a start needs it, and every page would load it.
  const { buildStartPlanningConversationRequestWithEncryptedSettings } =
    await import("./planning-request.ts");
  const client = connect(environment, new ConversationClient(connection));
  const preparation = connect(environment, {
    fetchBackendExecutionRuntime,
    buildStartPlanningConversationRequestWithEncryptedSettings,
  });

  // An unknown parent comes back as null and doesn't stop the start: the default folder is used,
  // and both profile values become null.
  const [parent] = await batchGetAppConversations([parentConversationId]);
  const executionRuntime = await preparation.fetchBackendExecutionRuntime();
  const request = await preparation.buildStartPlanningConversationRequestWithEncryptedSettings({
    parentConversationId,
    workingDir: parent?.workspace.working_dir ?? getAgentServerWorkingDir(),
    executionRuntime,
    initialMessage,
    parentActiveProfileName: parent?.agent_kind === "velquin" ? parent.active_profile : null,
    parentAgentProfileId: parent?.launched_agent_profile?.agent_profile_id ?? null,
  });
  const planner = await client.createConversation(request);
  // Noted only after the server has created the planner, so a failed start leaves an earlier note
  // as it was.
  mergeStoredConversationMetadata(parentConversationId, {
    local_planning_conversation_id: planner.id,
  });
  return toAppConversation(planner, connection);
}

/**
 * Takes two reads, since the parent's record holds just the ids of its children. Each child has to
 * pass the planner check, and unknown ones, which are null, are dropped.
 */
async function readPlannerIds(client: ConversationClient, parentId: string): Promise<string[]> {
  const [parent] = await readConversationInfos(client, [parentId]);
  const children = await readConversationInfos(client, parent?.sub_conversation_ids ?? []);
  return children.flatMap((child) =>
    child && isPlannerConversationOf(child, parentId) ? child.id : [],
  );
}

/** Older servers don't tell a conversation's children, but this browser may have noted the planner. */
export async function getLocalPlanningConversationIds(
  parentId: string,
  client: ConversationClient | null = isCloudActive() ? null : openActiveClient(),
): Promise<string[]> {
  if (!client) return [];
  // A failed read counts as no children found, so that the noted id can still be returned.
  const found = await readPlannerIds(client, parentId).catch((error: unknown) => {
    console.warn(`Failed to read sub-conversations of ${parentId}`, error);
    return [];
  });
  const noted = getStoredConversationMetadata(parentId)?.local_planning_conversation_id;
  // The server may report the planner that was noted as well. With ["b"] found and "b" noted the
  // result is ["b"]; with "a" noted it is ["b", "a"].
  return [...new Set(noted ? [...found, noted] : found)];
}
