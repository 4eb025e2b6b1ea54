/*
 * Translates the execution status of a server into the agent state shown on the page.
 */
import { AgentState } from "#/types/agent-state.ts";
import { getOwn } from "#/utils/data/get-own.ts";

const STATES: Readonly<Partial<Record<string, AgentState>>> = {
  idle: AgentState.AWAITING_USER_INPUT,
  running: AgentState.RUNNING,
  paused: AgentState.PAUSED,
  waiting_for_confirmation: AgentState.AWAITING_USER_CONFIRMATION,
  finished: AgentState.FINISHED,
  error: AgentState.ERROR,
  stuck: AgentState.ERROR,
};

/**
 * No status, or one the table lacks, counts as still loading.
 */
export const toAgentState = (status: string | null | undefined): AgentState =>
  getOwn(STATES, status) ?? AgentState.LOADING;
