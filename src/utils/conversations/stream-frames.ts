import type { ExecutionStatus, StreamFrame } from "@velquin/agent-server-client";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { isConversationStateUpdateEvent } from "./event-guards.ts";
import { isRecord } from "#/utils/data/is-record.ts";

type FrameFields = Record<string, unknown>;

const namesItem = ({ item_id }: FrameFields) => typeof item_id === "string";

/** What each type of frame can't do without. Events have a check of their own. */
const STREAM_FRAME_TYPES: Record<StreamFrame["type"], (frame: FrameFields) => boolean> = {
  sync: () => true,
  durable: ({ seq }) => Number.isInteger(seq),
  transient: () => true,
  item_started: namesItem,
  delta: (frame) => namesItem(frame) && typeof frame.content === "string",
  item_aborted: namesItem,
  error: ({ detail }) => typeof detail === "string",
};

const isStreamFrame = (value: unknown): value is StreamFrame =>
  isRecord(value) &&
  typeof value.type === "string" &&
  Object.hasOwn(STREAM_FRAME_TYPES, value.type) &&
  STREAM_FRAME_TYPES[value.type as StreamFrame["type"]](value);

/** Null for what this page doesn't know. */
export const parseStreamFrame = (value: unknown): StreamFrame | null =>
  isStreamFrame(value) ? value : null;

/** Null for an event that says nothing about what the agent is doing. */
export function getStateUpdateExecutionStatus(event: ConversationEvent): ExecutionStatus | null {
  if (!isConversationStateUpdateEvent(event)) return null;
  const { key, value } = event;
  const isWhole = key === "full_state" && isRecord(value);
  const status = isWhole ? value.execution_status : key === "execution_status" && value;
  return typeof status === "string" ? (status as ExecutionStatus) : null;
}
