import { ExecutionStatus } from "#/utils/conversations/execution-status.ts";
import { isSandboxMissing } from "#/utils/conversations/sandbox-status.ts";

export type ConversationStatusMark =
  "archived" | "starting" | "check" | "working" | "active" | "paused" | "error" | "unknown";

export type ConversationStatus = {
  /** As the server sent it; null or missing when it isn't known. */
  executionStatus?: string | null;
  sandboxStatus?: string | null;
  isStarting?: boolean;
  /** The agent has ended its turn with a question to the user. */
  isAsking?: boolean;
  /** Missing, the sandbox tells. */
  isArchived?: boolean;
};

/** Servers may send statuses that this page doesn't know yet. */
function getConversationStatusMark(
  status: string | null | undefined,
  isAsking: boolean,
): ConversationStatusMark {
  switch (status) {
    case ExecutionStatus.FINISHED:
      return isAsking ? "active" : "check";
    case ExecutionStatus.RUNNING:
      return "working";
    case ExecutionStatus.IDLE:
    case ExecutionStatus.WAITING_FOR_CONFIRMATION:
      return "active";
    case ExecutionStatus.PAUSED:
      return "paused";
    case ExecutionStatus.ERROR:
    case ExecutionStatus.STUCK:
      return "error";
    default:
      return "unknown";
  }
}

/** What the execution status says gives way to what is known of the sandbox around it. */
export function getShownStatusMark({
  executionStatus,
  sandboxStatus,
  isStarting = false,
  isAsking = false,
  isArchived = isSandboxMissing(sandboxStatus),
}: ConversationStatus): ConversationStatusMark {
  if (isArchived) return "archived";
  if (sandboxStatus === "ERROR") return "error";
  const mark = getConversationStatusMark(executionStatus, isAsking);
  return isStarting && mark !== "error" ? "starting" : mark;
}
