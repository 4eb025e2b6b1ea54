import type { ObservationEvent } from "@velquin/agent-server-client";
import type { UiEvent } from "#/types/conversation-event.ts";
import { isACPToolCallEvent } from "#/utils/conversations/event-guards.ts";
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
  switch (observation.kind) {
    case "ExecuteBashObservation":
      if (exitCodes.includes(TIMED_OUT)) return "timeout";
      return asStatus(!exitCodes.includes(0));
    case "TerminalObservation": {
      const exitCode = exitCodes.find((code) => code != null);
      if (observation.timeout || exitCode === TIMED_OUT) return "timeout";
      return asStatus(exitCode !== 0 && observation.is_error);
    }
    case "FileEditorObservation":
    case "StrReplaceEditorObservation":
      return asStatus(observation.error);
    case "MCPToolObservation":
    case "SwitchLLMObservation":
    case "ClassifyAndSwitchLLMObservation":
    case "InvokeSkillObservation":
    case "TavrelUIObservation":
      return asStatus(observation.is_error);
    case "TaskObservation":
      return asStatus(observation.is_error || observation.status === "failed");
    default:
      return "success";
  }
}

/** None while the call runs. */
export function getAcpToolCallStatus(event: UiEvent): ResultStatus | undefined {
  if (!isACPToolCallEvent(event)) return undefined;
  if (event.is_error || event.status === "failed") return "error";
  return event.status === "completed" ? "success" : undefined;
}
