import {
  ConversationClient,
  type ConversationEvent,
  ConversationEventsClient,
  type EventQuery,
  type Page,
} from "@velquin/agent-server-client";
import { dropUndefined } from "#/utils/data/drop-undefined.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { isSdkHttpError, isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import {
  getAgentServerClientOptions,
  getConversationClientOptions,
} from "./agent-server-config.ts";
import { isCloudActive } from "./cloud/active-cloud-backend.ts";
import { callCloudProxy } from "./cloud/proxy.ts";

type MaybeText = string | null | undefined;

export type EventSearch = {
  limit?: number;
  sortOrder?: EventQuery["sort_order"];
  pageId?: string;
  timestampGte?: string;
  timestampLt?: string;
  /** Without the snapshots of the conversation's whole state. Only clouds can. */
  excludeFullState?: boolean;
  /** A cloud that refuses the page is an error, and not the end of the history. */
  strictPagination?: boolean;
};

const CLOUD_PAGE_LIMIT = 100;

/** The request as such is not what the cloud takes; asking again would change nothing. */
const REFUSALS = [400, 404, 422];

const openClient = (conversationId: string, conversationUrl: MaybeText, sessionApiKey: MaybeText) =>
  new ConversationClient(
    getAgentServerClientOptions({ conversationId, conversationUrl, sessionApiKey }),
  );

const toQuery = (search: EventSearch, limit: number): EventQuery =>
  dropUndefined({
    limit,
    sort_order: search.sortOrder,
    page_id: search.pageId,
    timestamp__gte: search.timestampGte,
    timestamp__lt: search.timestampLt,
  });

async function searchCloudEvents(
  conversationId: string,
  search: EventSearch,
  limit: number,
): Promise<Partial<Page<ConversationEvent>>> {
  const query = toQuery(search, Math.min(limit, CLOUD_PAGE_LIMIT));
  const { limit: _limit, ...filters } = query;
  const params = new URLSearchParams(
    Object.entries({
      ...query,
      ...(search.excludeFullState && { exclude_full_state: true }),
    }).map(([name, value]) => [name, String(value)]),
  );
  try {
    return await callCloudProxy({
      method: "GET",
      path: `/api/v1/conversation/${encodePathSegment(conversationId)}/events/search?${params}`,
    });
  } catch (error) {
    const isRefused = REFUSALS.some((status) => isSdkHttpStatusError(error, status));
    if (search.strictPagination || Object.keys(filters).length === 0 || !isRefused) throw error;
    console.warn(
      "[EventService] Cloud backend doesn't support pagination filters. Falling back to initial load only.",
      error,
    );
    return {};
  }
}

/** The events of a conversation, from the agent server that runs it or from its cloud. */
export const EventService = {
  async respondToConfirmation(
    conversationId: string,
    conversationUrl: MaybeText,
    response: { accept: boolean; action_id?: string },
    sessionApiKey?: MaybeText,
  ): Promise<void> {
    const client = openClient(conversationId, conversationUrl, sessionApiKey);
    await client.respondToConfirmation(conversationId, response);
  },

  async getEventCount(
    conversationId: string,
    conversationUrl: MaybeText,
    sessionApiKey?: MaybeText,
  ): Promise<number> {
    return openClient(conversationId, conversationUrl, sessionApiKey).getEventCount(conversationId);
  },

  async searchEvents(
    conversationId: string,
    conversationUrl: MaybeText,
    sessionApiKey: MaybeText,
    search: EventSearch = {},
  ): Promise<Page<ConversationEvent>> {
    const { limit = 100 } = search;
    const page: Partial<Page<ConversationEvent>> = isCloudActive()
      ? await searchCloudEvents(conversationId, search, limit)
      : await new ConversationEventsClient({
          ...getConversationClientOptions({ conversationUrl, sessionApiKey }),
          conversationId,
        }).search(toQuery(search, limit));
    return { items: page.items ?? [], next_page_id: page.next_page_id ?? null };
  },
};

/** What is wrong with a history that the agent server can't read. Asking again doesn't mend it. */
export function getCorruptHistoryError(error: unknown): string | null {
  if (!isSdkHttpError(error) || error.status !== 500 || !isRecord(error.response)) return null;
  const { exception } = error.response;
  if (typeof exception !== "string") return null;
  const isCorrupt =
    exception.startsWith("Missing event file: ") ||
    /\bvalidation error for Event\b.*Invalid JSON/s.test(exception);
  return isCorrupt ? exception : null;
}
