/*
 * Links a conversation to a repository, with its branch and provider, or takes that link away, on
 * whichever backend is active. The arguments become one selection, null for no repository, which
 * goes either to an agent server as tags or to a cloud as separate fields. Both ways wait for the
 * backend before they note the selection in the local metadata store, so a refused change leaves
 * that store alone. Each then hands back the conversation's record, and a missing record ends as
 * an error.
 */
import { ConversationClient } from "@velquin/agent-server-client";
import { toAppConversation } from "#/api/agent-server-adapter/app-conversation.ts";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { isCloudActive } from "#/api/cloud/active-cloud-backend.ts";
import {
  batchGetCloudConversations,
  updateCloudConversationRepository,
} from "#/api/cloud/conversation-service.api.ts";
import {
  getStoredConversationMetadata,
  removeStoredConversationMetadata,
  setStoredConversationMetadata,
} from "#/api/conversation-metadata-store.ts";
import type { AppConversation, RepositorySelection } from "#/types/app-conversation.ts";
import {
  type ConversationTags,
  GIT_PROVIDER_TAG_KEY,
  REPOSITORY_TAG_KEY,
  SELECTED_BRANCH_TAG_KEY,
} from "#/utils/conversations/conversation-tags.ts";
import { assertActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import { buildOriginTags } from "./build-origin-tags.ts";
import { readConversationInfos, requireAppConversation } from "./read-conversations.ts";

function noteSelection(conversationId: string, selection: RepositorySelection | null): void {
  if (selection) {
    const known = getStoredConversationMetadata(conversationId);
    // The order of the spreads matters: `undefined` clears a provider id kept from the repository
    // before, unless the selection brings its own. With a known id of 7 and a selection without
    // one, 7 is dropped instead of being paired with the new repository. Other known fields stay.
    const noted = { ...known, git_provider_id: undefined, ...selection };
    setStoredConversationMetadata(conversationId, noted);
  } else {
    // The whole entry goes here, not just its repository fields.
    removeStoredConversationMetadata(conversationId);
  }
}

/** Null when the tags say nothing of a repository. */
function replaceRepositoryTags(
  tags: ConversationTags,
  selection: RepositorySelection | null,
): ConversationTags | null {
  // Taking the three tags out first keeps an old one from surviving when the new selection has no
  // value for it, such as a branch left over from the previous repository.
  const {
    [REPOSITORY_TAG_KEY]: repository,
    [SELECTED_BRANCH_TAG_KEY]: branch,
    [GIT_PROVIDER_TAG_KEY]: provider,
    ...others
  } = tags;
  // One of the three tags is enough to rewrite them; empty strings count as missing.
  return repository || branch || provider ? { ...others, ...buildOriginTags(selection) } : null;
}

/** The server keeps no repository, but the tags from the start would bring the old one back. */
async function updateOnServer(
  conversationId: string,
  selection: RepositorySelection | null,
): Promise<AppConversation | null> {
  const connection = getAgentServerClientOptions();
  const client = new ConversationClient(connection);
  // The tags have to be read first, because the ones that have nothing to do with the repository
  // are sent back along with the new ones. For an unknown id `found` is undefined, `tags` becomes
  // null and no update is sent.
  const [found] = await readConversationInfos(client, [conversationId]);
  const tags = replaceRepositoryTags(found?.tags ?? {}, selection);
  if (tags) await client.updateConversation(conversationId, { tags });
  noteSelection(conversationId, selection);
  // The record comes from what was read above plus the tags just sent, without a second read.
  return found ? toAppConversation({ ...found, tags: tags ?? found.tags }, connection) : null;
}

async function updateOnCloud(
  conversationId: string,
  selection: RepositorySelection | null,
): Promise<AppConversation | null> {
  // Taken before the first wait, as the user may switch backends while the update runs. The check
  // after the update needs the one it started with.
  const environment = getActiveBackend();
  // For a null selection all four are undefined; the first three are then sent as null, while the
  // provider id stays undefined.
  const { selected_repository, selected_branch, git_provider, git_provider_id } = selection ?? {};
  await updateCloudConversationRepository(
    conversationId,
    selected_repository ?? null,
    selected_branch ?? null,
    git_provider ?? null,
    git_provider_id,
  );
  noteSelection(conversationId, selection);
  assertActiveEnvironment(environment);
  const [conversation] = await batchGetCloudConversations([conversationId]);
  return conversation ?? null;
}

/** Only links the repository; the agent has to be asked to clone it. Without one the link goes. */
export async function updateConversationRepository(
  conversationId: string,
  repository: string | null,
  branch?: string | null,
  gitProvider?: string | null,
  gitProviderId?: number | null,
): Promise<AppConversation> {
  // An empty repository name counts as none, and branch and provider are then ignored. The
  // provider id becomes a key only when it is given; 0 is kept, since just null and undefined are
  // left out.
  const selection: RepositorySelection | null = repository
    ? {
        selected_repository: repository,
        selected_branch: branch ?? null,
        git_provider: gitProvider ?? null,
        ...(gitProviderId != null && { git_provider_id: gitProviderId }),
      }
    : null;
  const update = isCloudActive() ? updateOnCloud : updateOnServer;
  return requireAppConversation(await update(conversationId, selection), conversationId);
}
