/*
 * Reduces the outcome of a tool call to success, error or timeout. For an observation the tool
 * family decides which fields count, and the command family alone can yield a timeout. An ACP tool
 * call has no result until it completes or fails.
 */
import type { ObservationEvent } from "@velquin/agent-server-client";
import type { UiEvent } from "#/types/conversation-event.ts";
import { isACPToolCallEvent } from "#/utils/conversations/event-guards.ts";
import { getToolFamily } from "#/utils/conversations/tool-families.ts";
import { isRecord } from "#/utils/data/is-record.ts";

export type ResultStatus = "success" | "error" | "timeout";

/** What a command that ran out of time reports instead of an exit code. */
const TIMED_OUT = -1;

export function getObservationResultStatus({ observation }: ObservationEvent): ResultStatus {
  const exitCodes = [
    observation.exit_code,
    isRecord(observation.metadata) ? observation.metadata.exit_code : undefined,
  ];
  const asStatus = (hasFailed: unknown) => (hasFailed ? "error" : "success");
  switch (getToolFamily(observation)) {
    case "command": {
      // `!= null` keeps a 0 but skips null and undefined, so the code in the metadata counts when
      // the observation has none.
      const exitCode = exitCodes.find((code) => code != null);
      if (observation.timeout || exitCodes.includes(TIMED_OUT)) return "timeout";
      // Older servers tell of a failure by the exit code alone.
      const isOlder = observation.kind === "ExecuteBashObservation";
      // For the older kind a missing exit code counts as an error too. For the others a non-zero
      // code needs is_error beside it: 2 alone is a success, and 0 is one even with is_error.
      return asStatus(isOlder ? !exitCodes.includes(0) : exitCode !== 0 && observation.is_error);
    }
    case "edit":
      return asStatus(observation.error);
    case "subagent":
      return asStatus(observation.is_error || observation.status === "failed");
    default:
      return asStatus(observation.is_error);
  }
}

/** None while the call runs. */
export function getAcpToolCallStatus(event: UiEvent): ResultStatus | undefined {
  if (!isACPToolCallEvent(event)) return undefined;
  // The error flag comes first, so a call that is completed with is_error still reads as an error.
  if (event.is_error || event.status === "failed") return "error";
  return event.status === "completed" ? "success" : undefined;
}
