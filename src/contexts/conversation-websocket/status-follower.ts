import type { ExecutionStatus } from "@velquin/agent-server-client";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { getStateUpdateExecutionStatus } from "#/utils/conversations/stream-frames.ts";

/** Tells what the agent does now, and only that: not what it did on the way there. */
export function createStatusFollower(tell: (status: ExecutionStatus) => void) {
  /** What the newest stored event has told. One that arrives late must not undo it. */
  let newest = { seq: -1, time: "" };
  /** Of a replay that is still under way. */
  let held: ExecutionStatus | null = null;
  let skipsNextState = false;

  function show(status: ExecutionStatus): void {
    held = null;
    tell(status);
  }

  return {
    followStored(event: ConversationEvent, seq: number, isRepeated: boolean): void {
      const status = getStateUpdateExecutionStatus(event);
      if (!status || seq <= newest.seq) return;
      newest = { seq, time: event.timestamp };
      if (isRepeated) held = status;
      else show(status);
    },
    finishReplay(): void {
      if (!held) return;
      show(held);
      // The state that the server sends next can be older than what the replay has told.
      skipsNextState = true;
    },
    followTransient(event: ConversationEvent): void {
      const status = getStateUpdateExecutionStatus(event);
      if (!status) return;
      if (!skipsNextState && event.timestamp >= newest.time) show(status);
      skipsNextState = false;
    },
    disconnected(): void {
      skipsNextState = false;
    },
  };
}
