/*
 * Searches the events of a single conversation, whose id is set once in the constructor and used
 * in the path of each search. Another conversation needs another client.
 */
import type { ClientOptions } from "../http/http-client.ts";
import { path } from "../http/path.ts";
import { ResourceClient } from "../http/resource-client.ts";
import type { ConversationEvent } from "../records/event.ts";
import type { Page } from "../records/page.ts";

export type EventQuery = {
  limit: number;
  page_id?: string;
  sort_order?: "TIMESTAMP" | "TIMESTAMP_DESC";
  timestamp__gte?: string;
  timestamp__lt?: string;
};

/** The stored events of one conversation. */
export class ConversationEventsClient extends ResourceClient {
  readonly #conversationId: string;

  constructor({
    baseUrl,
    conversationId,
    ...options
  }: { baseUrl: string; conversationId: string } & Pick<ClientOptions, "apiKey" | "timeout">) {
    // The base class knows the address as `host`, so `baseUrl` is renamed here. `super` must run
    // before the private field can be set.
    super({ ...options, host: baseUrl });
    this.#conversationId = conversationId;
  }

  async search(params: EventQuery) {
    return this.http.get<Page<ConversationEvent>>(
      path`/api/conversations/${this.#conversationId}/events/search`,
      { params },
    );
  }
}
