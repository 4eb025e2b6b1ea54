/*
 * Reads conversations by id or as a page of the search, from the cloud or from an agent server,
 * whichever is active. Answers of an agent server are checked first and then adapted to the shape
 * that the app uses, with the same connection that the request was made with. Lookups by id come
 * back in the order asked for, with null in the gaps. Search pages drop what can't be read and mix
 * in the entries that the server reports as broken.
 */
import {
  type ClientOptions,
  compactId,
  ConversationClient,
  ConversationSortOrder,
  type Page,
} from "@velquin/agent-server-client";
import {
  toAppConversation,
  toConversationPage,
} from "#/api/agent-server-adapter/app-conversation.ts";
import {
  getAgentServerClientOptions,
  getAgentServerWorkingDir,
} from "#/api/agent-server-config.ts";
import { isCloudActive } from "#/api/cloud/active-cloud-backend.ts";
import {
  batchGetCloudConversations,
  searchCloudConversations,
} from "#/api/cloud/conversation-service.api.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { ofType } from "#/utils/data/of-type.ts";
import {
  type DirectConversationInfo,
  INVALID_CONVERSATION_RESPONSE_MESSAGE,
  readDirectConversationInfo,
  requireDirectConversationBatch,
} from "./direct-conversation-info.ts";

/** In the order of the ids, whatever the order of the answer. */
function inOrder<Conversation extends { id: string }>(
  ids: string[],
  conversations: (Conversation | null)[],
): (Conversation | null)[] {
  // Both sides go through compactId, so ids match when it makes them equal, even if they are
  // spelled differently. For the ids a and b and an answer of just b, the result is null and b. If
  // the answer holds an id twice, the later entry counts.
  const byId = new Map(conversations.map((found) => [compactId(found?.id ?? ""), found]));
  return ids.map((id) => byId.get(compactId(id)) ?? null);
}

/** As one agent server knows them, whichever backend is active. */
export async function readConversationInfos(
  client: ConversationClient,
  ids: string[],
): Promise<(DirectConversationInfo | null)[]> {
  return inOrder(ids, requireDirectConversationBatch(await client.getConversations(ids)));
}

/** In the order of the ids, with null for an unknown one. */
export async function batchGetAppConversations(ids: string[]): Promise<(AppConversation | null)[]> {
  // Without ids there is nothing to ask, on either kind of backend.
  if (ids.length === 0) return [];
  if (isCloudActive()) return inOrder(ids, await batchGetCloudConversations(ids));
  const connection = getAgentServerClientOptions();
  const infos = await readConversationInfos(new ConversationClient(connection), ids);
  return infos.map((info) => info && toAppConversation(info, connection));
}

/**
 * Turns the null of a batch read into an error that names the id, for callers that can't go on
 * without the conversation.
 */
export function requireAppConversation(
  conversation: AppConversation | null | undefined,
  conversationId: string,
): AppConversation {
  if (!conversation) throw new Error(`Conversation ${conversationId} was not found`);
  return conversation;
}

/** Relative when the conversation is unknown. */
export async function resolveConversationWorkingDir(conversationId: string): Promise<string> {
  const [conversation] = await batchGetAppConversations([conversationId]);
  return conversation?.workspace.working_dir ?? getAgentServerWorkingDir();
}

/** Such a conversation is listed so that the user can delete it. Nothing may connect to it. */
function toBrokenConversation(
  item: unknown,
  connection: ClientOptions,
): AppConversation | undefined {
  // Two things are needed: a readable id and one of the two known reasons. Object() turns null
  // into an empty object, so that reading the reason of such an entry doesn't throw.
  const info = readDirectConversationInfo(item);
  const { reason } = Object(item) as { reason?: unknown };
  if (!info || (reason !== "metadata" && reason !== "state")) return undefined;
  // Goes through the page adapter even for a single entry, because that one leaves out planners.
  // The list is then empty and the result undefined.
  const [conversation] = toConversationPage({ items: [info] }, connection).items;
  return (
    conversation && {
      ...conversation,
      broken_reason: reason,
      conversation_url: null,
      session_api_key: null,
      execution_status: null,
      llm_model: null,
    }
  );
}

/**
 * A time that can't be parsed gives NaN, which would make the comparison in the sort meaningless.
 * As 0 it puts the conversation last.
 */
const updateTime = ({ updated_at }: AppConversation) =>
  parseServerTimestamp(updated_at).getTime() || 0;

/** One entry that can't be read must not hide the others. */
export function readConversationSearchPage(
  answer: unknown,
  connection: ClientOptions,
): Page<AppConversation> {
  const page = Array.isArray(answer) ? { items: answer } : answer;
  // A page without a list of items is an error and not an empty page, so a foreign answer isn't
  // mistaken for having no conversations.
  if (!isRecord(page) || !Array.isArray(page.items)) {
    throw new Error(INVALID_CONVERSATION_RESPONSE_MESSAGE);
  }
  // An unreadable item becomes an empty list, which flatMap removes. A page id that isn't a string
  // is dropped as well.
  const { items, next_page_id } = toConversationPage(
    {
      items: page.items.flatMap((item) => readDirectConversationInfo(item) ?? []),
      next_page_id: ofType("string", page.next_page_id),
    },
    connection,
  );

  // Holds the ids taken so far. A conversation that could be read therefore wins over a broken
  // entry with the same id, and among broken entries the first one wins.
  const listed = new Set(items.map(({ id }) => id));
  const broken: AppConversation[] = [];
  for (const item of Array.isArray(page.broken_items) ? page.broken_items : []) {
    const conversation = toBrokenConversation(item, connection);
    if (!conversation || listed.has(conversation.id)) continue;
    listed.add(conversation.id);
    broken.push(conversation);
  }
  // Without broken entries the server's order stands. Otherwise both lists are merged by time:
  // items of January 3 and 1 and a broken one of January 2 end up as 3, 2, 1.
  if (broken.length === 0) return { items, next_page_id };
  return {
    items: [...items, ...broken].sort((a, b) => updateTime(b) - updateTime(a)),
    next_page_id,
  };
}

/** The last changed first. */
export async function searchConversations(
  limit = 20,
  pageId?: string | null,
): Promise<Page<AppConversation>> {
  // The cloud's search has its own reader, so the checks for broken entries apply to agent servers
  // alone.
  if (isCloudActive()) return searchCloudConversations(limit, pageId);
  const connection = getAgentServerClientOptions();
  const answer = await new ConversationClient(connection).searchConversations({
    limit,
    page_id: pageId ?? undefined,
    sort_order: ConversationSortOrder.UPDATED_AT_DESC,
  });
  return readConversationSearchPage(answer, connection);
}
