import { randomUUID } from "node:crypto";
import type { ConversationStateUpdateEvent, TransientFrame } from "@velquin/agent-server-client";

/** Tells the clients about a part of the conversation's state. */
export function stateUpdate(
  key: "full_state" | "execution_status" | "stats",
  value: unknown,
): Omit<ConversationStateUpdateEvent, "id" | "timestamp"> {
  return { kind: "ConversationStateUpdateEvent", source: "environment", key, value };
}

/** The same for a state that is sent, but not stored. */
export function transientState(...update: Parameters<typeof stateUpdate>): TransientFrame {
  const id = randomUUID();
  const timestamp = new Date().toISOString();
  return { type: "transient", event: { id, timestamp, ...stateUpdate(...update) } };
}
