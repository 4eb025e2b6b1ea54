/*
 * Reads a shared conversation and pages of its events, from the agent server or, while a cloud
 * backend is active, through the cloud proxy. Which way is taken is decided anew on each call, and
 * nothing is kept in between. The metadata of both ways passes through one reader that fills gaps
 * with null, while pages of events are handed on as they came.
 */
import {
  type ConversationEvent,
  type Page,
  type SharedConversation,
  SharedConversationsClient,
} from "@velquin/agent-server-client";
import { isRecord } from "#/utils/data/is-record.ts";
import { ofType } from "#/utils/data/of-type.ts";
import { getAgentServerClientOptions } from "./agent-server-config.ts";
import { getActiveCloudBackend, isCloudActive } from "./cloud/active-cloud-backend.ts";
import { callCloudProxy } from "./cloud/proxy.ts";

const EVENTS_PER_PAGE = 100;

/**
 * A new client for each call, so that the options are those of the moment.
 */
const openClient = () => new SharedConversationsClient(getAgentServerClientOptions());

/**
 * `Answer` is only a claim of the caller's: nothing is checked here.
 */
function readFromCloud<Answer>(path: string, query: Record<string, string>): Promise<Answer> {
  return callCloudProxy<Answer>({
    ...getActiveCloudBackend("Shared conversation calls require a cloud backend."),
    method: "GET",
    path: `${path}?${new URLSearchParams(query)}`,
  });
}

/**
 * `||` rather than `??`, so an empty text becomes null too.
 */
const readText = (value: unknown): string | null => ofType("string", value) || null;

/** Null when it isn't shared, or isn't there. */
function readSharedConversation(answer: unknown): SharedConversation | null {
  if (!isRecord(answer)) return null;
  return {
    title: readText(answer.title),
    selected_branch: readText(answer.selected_branch),
    selected_repository: readText(answer.selected_repository),
    llm_model: readText(answer.llm_model),
    created_by_user_id: readText(answer.created_by_user_id),
  };
}

/** What everybody may read of a conversation whose owner shares it. */
export const SharedConversationService = {
  async getSharedConversation(id: string): Promise<SharedConversation | null> {
    if (!isCloudActive())
      return readSharedConversation(await openClient().getSharedConversation(id));
    // One id is asked for, so only the first entry counts. Null or an empty list gives undefined,
    // which ends as null.
    const found = await readFromCloud<unknown[] | null>("/api/shared-conversations", { ids: id });
    return readSharedConversation(found?.[0]);
  },

  /** From the oldest event on. */
  async searchSharedEvents(
    conversationId: string,
    pageId: string | null,
  ): Promise<Page<ConversationEvent>> {
    if (!isCloudActive()) {
      return openClient().searchSharedEvents({
        conversationId,
        limit: EVENTS_PER_PAGE,
        pageId: pageId ?? undefined,
      });
    }
    return readFromCloud("/api/shared-events/search", {
      conversation_id: conversationId,
      limit: String(EVENTS_PER_PAGE),
      ...(pageId && { page_id: pageId }),
    });
  },
};
