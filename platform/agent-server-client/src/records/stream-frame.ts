import type { ConversationEvent } from "./event.ts";

export type SyncFrame = { type: "sync"; from_seq: number | null; through_seq: number | null };
export type DurableFrame = { type: "durable"; seq: number; event: ConversationEvent };
export type TransientFrame = { type: "transient"; event: ConversationEvent };
export type ItemStartedFrame = {
  type: "item_started";
  item_id: string;
  attempt?: number;
  anchor_seq?: number;
};
export type DeltaFrame = {
  type: "delta";
  item_id: string;
  attempt?: number;
  kind: "reasoning" | "text";
  content: string;
};
export type ItemAbortedFrame = { type: "item_aborted"; item_id: string; attempt: number };
export type ErrorFrame = { type: "error"; detail: string; code: string };

/** What the server sends on a conversation's event stream. */
export type StreamFrame =
  | SyncFrame
  | DurableFrame
  | TransientFrame
  | ItemStartedFrame
  | DeltaFrame
  | ItemAbortedFrame
  | ErrorFrame;

/** The first thing a client sends on the stream when it knows a key. */
export type AuthFrame = { type: "auth"; session_api_key: string };
