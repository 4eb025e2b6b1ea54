import { type ClientOptions, ConversationClient } from "@velquin/agent-server-client";
import { toAppConversation } from "#/api/agent-server-adapter/app-conversation.ts";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { isCloudActive } from "#/api/cloud/active-cloud-backend.ts";
import {
  updateCloudConversationPublicFlag,
  updateCloudConversationTags,
  updateCloudConversationTitle,
} from "#/api/cloud/conversation-service.api.ts";
import { connect } from "#/api/connect.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { conversationTagFlagPatch } from "#/utils/conversations/conversation-tag-flags.ts";
import {
  type ConversationTagPatch,
  diffConversationTags,
  patchConversationTags,
} from "#/utils/conversations/conversation-tag-patch.ts";
import type { ConversationTags } from "#/utils/conversations/conversation-tags.ts";
import { runInTurn } from "#/utils/data/run-in-turn.ts";
import { readConversationInfos, requireAppConversation } from "./read-conversations.ts";

/** Stays with the agent server that is active now, also when the user switches. */
function openServerRecord(conversationId: string, connection = getAgentServerClientOptions()) {
  const client = new ConversationClient(connection);
  async function read(): Promise<AppConversation> {
    const [info] = await readConversationInfos(client, [conversationId]);
    return requireAppConversation(info && toAppConversation(info, connection), conversationId);
  }
  async function update(change: { title: string } | { tags: ConversationTags }) {
    await client.updateConversation(conversationId, change);
    return read();
  }
  return { read, update };
}

export async function updateConversationTitle(
  conversationId: string,
  title: string,
): Promise<AppConversation> {
  return isCloudActive()
    ? updateCloudConversationTitle(conversationId, title)
    : openServerRecord(conversationId).update({ title });
}

/** Two changes at once would read the same tags, and the later one undo the other. */
const inTurn = <Result>(conversationId: string, change: () => Promise<Result>) =>
  runInTurn(`tags of ${conversationId}`, change);

/**
 * For an agent server only, which takes all tags at once. They are read just before, so that what
 * others have changed since the page was loaded stays.
 */
export async function updateConversationTags(
  conversationId: string,
  edit: (current: ConversationTags) => ConversationTags,
  connection?: ClientOptions,
): Promise<AppConversation> {
  const record = openServerRecord(conversationId, connection);
  return inTurn(conversationId, async () => {
    const { tags } = await record.read();
    return record.update({ tags: edit(tags ?? {}) });
  });
}

/** A cloud takes changes only: it refuses some tags even when they stay as they are. */
async function changeTags(
  conversationId: string,
  patch: ConversationTagPatch,
): Promise<AppConversation> {
  if (!isCloudActive()) {
    return updateConversationTags(conversationId, (tags) => patchConversationTags(tags, patch));
  }
  const cloud = connect(getActiveBackend(), { updateCloudConversationTags });
  return inTurn(conversationId, () => cloud.updateCloudConversationTags(conversationId, patch));
}

/** Makes of the tags what leads from `current` to `next`; all others stay as they are. */
export async function replaceConversationTags(
  conversationId: string,
  current: ConversationTags | null | undefined,
  next: ConversationTags,
): Promise<AppConversation> {
  return changeTags(conversationId, diffConversationTags(current, next));
}

export async function updateConversationTagFlags(
  conversationId: string,
  changes: Record<string, boolean>,
): Promise<AppConversation> {
  return changeTags(conversationId, conversationTagFlagPatch(changes));
}

export async function updateConversationPublicFlag(
  conversationId: string,
  isPublic: boolean,
): Promise<AppConversation> {
  if (!isCloudActive()) throw new Error("Public sharing requires a cloud backend.");
  return updateCloudConversationPublicFlag(conversationId, isPublic);
}
