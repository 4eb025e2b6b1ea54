/*
 * Checks which statuses count as live or on their way, and which sign wins when several could
 * colour the dot.
 */
import { expect, it } from "vitest";
import { AgentState } from "#/types/agent-state.ts";
import {
  ExecutionStatus,
  getStatusIndicatorColor,
  isConversationLive,
  isTransitionalStatus,
  STATUS_ERROR_COLOR,
  STATUS_SUCCESS_COLOR,
} from "./execution-status.ts";

it("tells which conversations and starts are on their way", () => {
  expect(isConversationLive(ExecutionStatus.PAUSED, "RUNNING")).toBe(true);
  expect(isConversationLive(ExecutionStatus.PAUSED)).toBe(false);
  expect(isConversationLive(null)).toBe(false);
  const statuses = ["", null, "READY", "ERROR", "WAITING_FOR_SANDBOX"];
  expect(statuses.map(isTransitionalStatus)).toEqual([false, false, false, false, true]);
});

// Rows set signs that compete: a pause beats an agent error, a task's own error beats
// isStartingStatus, and a stop beats an agent error.
it.each([
  [{ isPausing: true, curAgentState: AgentState.ERROR }, "#FFD600"],
  [{ isTask: true, taskStatus: "ERROR", isStartingStatus: true }, STATUS_ERROR_COLOR],
  [{ isTask: true, taskStatus: "WORKING" }, "#FFD600"],
  [{ isStopStatus: true, curAgentState: AgentState.ERROR }, "#ffffff"],
  [{ curAgentState: AgentState.ERROR }, STATUS_ERROR_COLOR],
  [{}, STATUS_SUCCESS_COLOR],
])("gives the dot of %o the colour %s", (state, color) => {
  // Each row is spread over this base, so it names only what differs; the base alone gives the
  // success colour, as in the last row.
  const idle = {
    isPausing: false,
    isTask: false,
    isStartingStatus: false,
    isStopStatus: false,
    curAgentState: AgentState.RUNNING,
  };
  expect(getStatusIndicatorColor({ ...idle, ...state })).toBe(color);
});
