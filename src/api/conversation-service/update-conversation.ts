import { ConversationClient } from "@velquin/agent-server-client";
import { toAppConversation } from "#/api/agent-server-adapter/app-conversation.ts";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { isCloudActive } from "#/api/cloud/active-cloud-backend.ts";
import {
  updateCloudConversationPublicFlag,
  updateCloudConversationTags,
  updateCloudConversationTitle,
} from "#/api/cloud/conversation-service.api.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import {
  conversationTagFlagPatch,
  withConversationTagFlags,
} from "#/utils/conversations/conversation-tag-flags.ts";
import type { ConversationTags } from "#/utils/conversations/conversation-tags.ts";
import { readConversationInfos, requireAppConversation } from "./read-conversations.ts";

async function updateOnServer(
  conversationId: string,
  change: { title: string } | { tags: ConversationTags },
): Promise<AppConversation> {
  const connection = getAgentServerClientOptions();
  const client = new ConversationClient(connection);
  await client.updateConversation(conversationId, change);
  const [info] = await readConversationInfos(client, [conversationId]);
  return requireAppConversation(info && toAppConversation(info, connection), conversationId);
}

export async function updateConversationTitle(
  conversationId: string,
  title: string,
): Promise<AppConversation> {
  return isCloudActive()
    ? updateCloudConversationTitle(conversationId, title)
    : updateOnServer(conversationId, { title });
}

/** For an agent server only, which takes all tags at once. */
export async function updateConversationTags(
  conversationId: string,
  tags: ConversationTags,
): Promise<AppConversation> {
  return updateOnServer(conversationId, { tags });
}

/** A cloud takes changes only: it refuses some tags even when they stay as they are. */
function buildTagPatch(current: ConversationTags, next: ConversationTags) {
  const patch: Record<string, string | null> = {};
  for (const key of Object.keys(current)) if (!Object.hasOwn(next, key)) patch[key] = null;
  for (const [key, value] of Object.entries(next)) if (current[key] !== value) patch[key] = value;
  return patch;
}

export async function replaceConversationTags(
  conversationId: string,
  current: ConversationTags | null | undefined,
  next: ConversationTags,
): Promise<AppConversation> {
  return isCloudActive()
    ? updateCloudConversationTags(conversationId, buildTagPatch(current ?? {}, next))
    : updateOnServer(conversationId, { tags: next });
}

export async function updateConversationTagFlags(
  conversationId: string,
  current: ConversationTags | null | undefined,
  changes: Record<string, boolean>,
): Promise<AppConversation> {
  return isCloudActive()
    ? updateCloudConversationTags(conversationId, conversationTagFlagPatch(changes))
    : updateOnServer(conversationId, { tags: withConversationTagFlags(current, changes) });
}

export async function updateConversationPublicFlag(
  conversationId: string,
  isPublic: boolean,
): Promise<AppConversation> {
  if (!isCloudActive()) throw new Error("Public sharing requires a cloud backend.");
  return updateCloudConversationPublicFlag(conversationId, isPublic);
}
