import { setMaxListeners } from "node:events";
import { statSync } from "node:fs";
import { join } from "node:path";
import type { ConversationInfo } from "@velquin/agent-server-client";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import type { SecretMask } from "../../../server-kit/src/secrets/secret-mask.ts";
import { openAgentDesk, type AgentDesk } from "./agent-desk.ts";
import { tagsAfter } from "./board-tags.ts";
import type { ConversationContext } from "./conversation-context.ts";
import {
  type ConversationRecord,
  type RecordChanges,
  type RecordKeeper,
  writeRecord,
} from "./conversation-record.ts";
import { openMaskKeeper } from "./conversation-secrets.ts";
import { type EventFeed, openEventFeed } from "./event-feed.ts";
import { type EventLog, openEventLog } from "./event-log.ts";
import { settleHistory } from "./settle-history.ts";

export const EVENTS_FILE = "events.jsonl";

const UNUSED_AFTER_MS = 5 * 60_000;

export type OpenConversation = { feed: EventFeed; agent: AgentDesk };

export class Conversation implements RecordKeeper {
  readonly folder: string;
  readonly #context: ConversationContext;
  readonly #maskFor: (record: ConversationRecord) => SecretMask;
  readonly #onEvent: (conversation: Conversation) => void;
  #record: ConversationRecord;
  #lastEventAt: string;
  readonly #closing = new AbortController();
  #opening: Promise<OpenConversation> | null = null;
  #lastUse = 0;
  #isLost = false;

  constructor(
    folder: string,
    record: ConversationRecord,
    context: ConversationContext,
    /** Called for every new event. */
    onEvent: (conversation: Conversation) => void,
  ) {
    this.folder = folder;
    this.#record = record;
    this.#context = context;
    this.#onEvent = onEvent;
    this.#lastEventAt = statSync(join(folder, EVENTS_FILE)).mtime.toISOString();
    this.#maskFor = openMaskKeeper(context);
    // Every run listens for as long as the conversation is here. With 0, requests refuse the signal.
    setMaxListeners(Infinity, this.#closing.signal);
  }

  get record(): ConversationRecord {
    return this.#record;
  }

  get updatedAt(): string {
    const { updated_at } = this.#record.info;
    return this.#lastEventAt > updated_at ? this.#lastEventAt : updated_at;
  }

  get info(): ConversationInfo {
    const { info, request, secrets } = this.#record;
    const sources = Object.entries(secrets).map(([name, { kind }]) => [name, { kind }]);
    return {
      ...info,
      updated_at: this.updatedAt,
      confirmation_policy: request.confirmation_policy,
      secret_registry: { secret_sources: Object.fromEntries(sources) },
    };
  }

  /** It stays where it is in the lists: only an event shows that something has happened in it. */
  change({ info, ...changes }: RecordChanges): void {
    if (this.#isLost) throw new Error("Another server has taken over this conversation.");
    const record = { ...this.#record, ...changes, info: { ...this.#record.info, ...info } };
    writeRecord(this.folder, record);
    this.#record = record;
  }

  mask(): SecretMask {
    return this.#maskFor(this.#record);
  }

  /**
   * Its events and its agent. Use them at once: after a while they are closed, and opened anew for
   * the next one who asks.
   */
  open(): Promise<OpenConversation> {
    if (this.#closing.signal.aborted) throw new ApiError(503, "The conversation is being closed.");
    this.#lastUse = Date.now();
    this.#opening ??= this.#openNow().catch((error: unknown) => {
      this.#opening = null;
      throw error;
    });
    return this.#opening;
  }

  async #openNow(): Promise<OpenConversation> {
    const log = await openEventLog(join(this.folder, EVENTS_FILE));
    const append: EventLog["append"] = (event) => {
      const { tags } = this.#record.info;
      const changed = tagsAfter(tags, event);
      if (changed !== tags) this.change({ info: { tags: changed } });
      const stored = log.append(event);
      this.#lastEventAt = new Date().toISOString();
      this.#onEvent(this);
      return stored;
    };
    const feed = openEventFeed({ ...log, append }, () => this.mask());
    await settleHistory(this, feed, this.#context);
    return { feed, agent: openAgentDesk(this, feed, this.#context, this.#closing.signal) };
  }

  /** Lets go of a history that nobody looks at, so that they don't fill the memory over the days. */
  async closeUnused(): Promise<void> {
    const { feed, agent } = (await this.#opening?.catch(() => null)) ?? {};
    const isUnused = Date.now() - this.#lastUse > UNUSED_AFTER_MS;
    if (!isUnused || !feed || feed.isWatched() || agent?.isBusy()) return;
    feed.end();
    this.#opening = null;
    await agent?.close();
  }

  /** Ends the agent's work, with every command that it has ever started, and sends everybody away. */
  async close(): Promise<void> {
    this.#closing.abort();
    const opened = await this.#opening?.catch(() => null);
    await opened?.agent.close();
    opened?.feed.end();
  }

  /** The same when the conversation belongs to another server by now: nothing may be written. */
  async abandon(): Promise<void> {
    this.#isLost = true;
    const opened = await this.#opening?.catch(() => null);
    opened?.feed.end();
    await this.close();
  }
}
