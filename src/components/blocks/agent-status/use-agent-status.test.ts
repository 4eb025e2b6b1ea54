/*
 * Checks the order in which getAgentStatusKind decides, by changing at most two fields of a
 * connected, running agent.
 */
import { expect, test } from "vitest";
import { I18nKey } from "#/i18n/declaration.ts";
import { AgentState } from "#/types/agent-state.ts";
import { getAgentStatusKind } from "./use-agent-status.ts";

/**
 * Unchanged, this gives "running", so a different kind comes from the fields of the case.
 */
const running = {
  isBusy: false,
  agentState: AgentState.RUNNING,
  connectionState: "OPEN" as const,
  labelKey: I18nKey.AGENT_STATUS$RUNNING_TASK,
};

// A closed connection alone is an error, but together with isBusy it is "busy".
test.each([
  ["running", {}],
  ["busy", { isBusy: true, connectionState: "CLOSED" as const }],
  ["error", { connectionState: "CLOSED" as const }],
  ["error", { taskStatus: "ERROR" }],
  ["error", { agentState: AgentState.RATE_LIMITED }],
  ["stopped", { agentState: AgentState.PAUSED }],
  [
    "idle",
    { agentState: AgentState.FINISHED, labelKey: I18nKey.CHAT_INTERFACE$AGENT_FINISHED_MESSAGE },
  ],
  ["waiting", { agentState: AgentState.AWAITING_USER_CONFIRMATION }],
])("an agent is %s with %o", (kind, change) => {
  expect(getAgentStatusKind({ ...running, ...change })).toBe(kind);
});
