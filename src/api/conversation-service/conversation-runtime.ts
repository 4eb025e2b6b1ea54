import { ConversationClient, ProfilesClient } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { isCloudActive } from "#/api/cloud/active-cloud-backend.ts";
import { batchGetCloudConversations } from "#/api/cloud/conversation-service.api.ts";

/** Where a conversation runs, as its record tells. */
export type ConversationRuntime = {
  conversationUrl?: string | null;
  sessionApiKey?: string | null;
};

const CONVERSATION_SANDBOX_STARTING_MESSAGE =
  "Conversation sandbox is still starting. Wait for it to finish, then try again.";

/** Asks the cloud when the caller doesn't know both, since the two belong together. */
export async function resolveCloudConversationRuntime(
  conversationId: string,
  known: ConversationRuntime = {},
): Promise<{ conversationUrl: string; sessionApiKey: string }> {
  let conversationUrl = known.conversationUrl?.trim();
  let sessionApiKey = known.sessionApiKey?.trim();
  if (!conversationUrl || !sessionApiKey) {
    const [conversation] = await batchGetCloudConversations([conversationId]);
    conversationUrl = conversation?.conversation_url?.trim();
    sessionApiKey = conversation?.session_api_key?.trim();
  }
  if (!conversationUrl || !sessionApiKey) throw new Error(CONVERSATION_SANDBOX_STARTING_MESSAGE);
  return { conversationUrl, sessionApiKey };
}

/** The active agent server; on a cloud the one that runs the conversation. */
async function getRuntimeClientOptions(conversationId: string, known?: ConversationRuntime) {
  if (!isCloudActive()) return getAgentServerClientOptions();
  const runtime = await resolveCloudConversationRuntime(conversationId, known);
  return getAgentServerClientOptions({ ...runtime, conversationId });
}

/** Reaches the active agent server, also after a later switch. */
export const openActiveClient = () => new ConversationClient(getAgentServerClientOptions());

export async function getConversationRuntimeClient(
  conversationId: string,
  known?: ConversationRuntime,
): Promise<ConversationClient> {
  return new ConversationClient(await getRuntimeClientOptions(conversationId, known));
}

export async function getConversationProfilesClient(
  conversationId: string,
  known?: ConversationRuntime,
): Promise<ProfilesClient> {
  return new ProfilesClient(await getRuntimeClientOptions(conversationId, known));
}
