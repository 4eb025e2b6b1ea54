/*
 * Keeps, in memory only, the last execution status that was set for a conversation, under its id.
 * Setting one leaves the others as they were, and a reset drops them together.
 */
import type { ExecutionStatus } from "@velquin/agent-server-client";
import { create } from "zustand";

type ExecutionStatusState = {
  executionStatusByConversation: Readonly<Record<string, ExecutionStatus>>;
  setExecutionStatus: (conversationId: string, status: ExecutionStatus) => void;
  reset: () => void;
};

/** What open conversations report themselves: newer than their records. */
export const useExecutionStatusStore = create<ExecutionStatusState>()((set) => ({
  executionStatusByConversation: {},
  // Copies the record, so that a subscriber who selects it gets a new reference.
  setExecutionStatus: (conversationId, status) =>
    set(({ executionStatusByConversation }) => ({
      executionStatusByConversation: { ...executionStatusByConversation, [conversationId]: status },
    })),
  reset: () => set({ executionStatusByConversation: {} }),
}));
